import { spawnSync } from 'node:child_process';
import { globSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';

/** The test files that can't run here: their engines live in namespaces, which some systems leave to root. */
export function findForbiddenTests() {
  const namespaces = ['--user', '--map-root-user', '--net', '--mount', 'true'];
  if (process.getuid?.() === 0 || spawnSync('unshare', namespaces).status === 0) return [];
  const texts = globSync('{packages,extensions}/*/src/**/*.ts').map(file => [
    file,
    readFileSync(file, 'utf-8'),
  ]);
  const forbidden = new Set(['DockerEngine.ts', 'SshServer.ts']);
  // What is added on the way is visited, too.
  for (const path of forbidden) {
    const isImport = new RegExp(`from '.*/${basename(path, '.ts')}(\\.ts)?'`);
    for (const [file, text] of texts) if (isImport.test(text)) forbidden.add(file);
  }
  const tests = [...forbidden].filter(file => file.endsWith('.test.ts'));
  console.warn(
    `This system lets only root make namespaces: ${tests.length} test files that need an engine are skipped.`,
  );
  return tests;
}
