import { enableCompileCache } from 'node:module';
import { dirname, join } from 'node:path';
import { createDirectories } from './directories/createDirectories.ts';
import { localHost } from './host/localHost.ts';
import { product } from './product/product.ts';

const directories = createDirectories(localHost, product);
// The next start finds the program's code compiled. It has to be on before that code is loaded.
enableCompileCache(join(directories.getDataDirectory(), 'compiled-code'));
try {
  const { startApplication } = await import('./startApplication.ts');
  await startApplication(directories, dirname(import.meta.dirname));
} catch (error: unknown) {
  console.error(error);
  // Electron itself would go on without a window, and `npm start` would open none in a browser.
  process.exit(1);
}
