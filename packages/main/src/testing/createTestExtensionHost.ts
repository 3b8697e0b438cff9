/*
 * Builds an inversify container in which the application's services run against test doubles and
 * temporary folders. Constants for the API sender, shell, host, directories and the like are bound
 * first, then `bindServices` adds the rest, and configuration, safe storage and colours are
 * initialised. Extensions aren't loaded yet: the returned `start` does that, so a test can first
 * write extension files or adjust the container. When the test ends, the services are disposed
 * through the same container, which is emptied last.
 */
import { join } from 'node:path';
import { ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import type { Window } from '@velkor-desktop/shell/Window';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { Container } from 'inversify';
import { onTestFinished } from 'vitest';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { ApplicationDirectories } from '../directories/ApplicationDirectories.ts';
import { Directories } from '../directories/Directories.ts';
import { ExtensionDevelopmentFolders } from '../extensions/discovery/ExtensionDevelopmentFolders.ts';
import { ExtensionSources } from '../extensions/discovery/ExtensionSources.ts';
import { ExtensionDevelopment } from '../extensions/ExtensionDevelopment.ts';
import { ExtensionLoader } from '../extensions/ExtensionLoader.ts';
import { FileSystemMonitoring } from '../files/FileSystemMonitoring.ts';
import { Host } from '../host/Host.ts';
import { ShellType } from '../host/ShellType.ts';
import { IpcHandleType } from '../ipc/IpcHandle.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import { product } from '../product/product.ts';
import { SafeStorageRegistry } from '../safeStorage/SafeStorageRegistry.ts';
import { bindServices } from '../startup/bindServices.ts';
import { ColorRegistry } from '../theme/ColorRegistry.ts';
import { TrayMenu } from '../tray/TrayMenu.ts';
import { MainWindowDeferred } from '../window/MainWindowDeferred.ts';
import { createTestHost } from './createTestHost.ts';

/**
 * The extension host on the application's own services, with its files in a temporary folder: `built-in` holds what is
 * shipped with the application, `data/plugins` what the user installed.
 */
export async function createTestExtensionHost(argv: string[] = []) {
  const folder = await createTemporaryFolder();
  const [data, builtIn] = [join(folder, 'data'), join(folder, 'built-in')];
  const host = createTestHost();
  const apiSender = new RecordingApiSender();

  // With singleton scope, each lookup of a service gives the same instance, so the objects a test
  // gets are those that the loader uses and that the cleanup disposes. Autobinding lets classes be
  // resolved without a binding of their own.
  const container = new Container({ defaultScope: 'Singleton', autobind: true });
  container.bind(ApiSenderType).toConstantValue(apiSender);
  container.bind(IpcHandleType).toConstantValue(() => {});
  const shell = new RecordingShell();
  container.bind(ShellType).toConstantValue(shell);
  container.bind(TrayMenu).toConstantValue(new TrayMenu(shell.menus, undefined, () => {}));
  container.bind(Host).toConstantValue(host);
  container.bind(ProductConfiguration).toConstantValue(product);
  container.bind(ExternalLinks).toConstantValue(new ExternalLinks(shell));
  // Nothing here settles this promise. Code that waits for the main window keeps waiting until a
  // test resolves it through the container.
  container.bind(MainWindowDeferred).toConstantValue(Promise.withResolvers<Window>());
  container.bind(ExtensionSources).toConstantValue({ builtIn, build: join(folder, 'build'), argv });
  // User configuration, data and managed defaults share the one `data` folder.
  container
    .bind(Directories)
    .toConstantValue(new ApplicationDirectories({ configuration: data, data, managedDefaults: data }));
  bindServices(container, host);

  // These three are ready before the function returns, so they are also ready for whatever `start`
  // resolves later.
  await container.get(ConfigurationRegistry).init();
  await container.get(SafeStorageRegistry).init();
  container.get(ColorRegistry).init();

  const start = async (): Promise<ExtensionLoader> => {
    // The order counts: development folders are initialised before the loader, and the loader and
    // ExtensionDevelopment are both initialised before extensions are started.
    container.get(ExtensionDevelopmentFolders).init();
    const loader = await container.getAsync(ExtensionLoader);
    await loader.init();
    (await container.getAsync(ExtensionDevelopment)).init();
    await loader.start();
    return loader;
  };
  // Runs even if the test never called `start`. Development and the loader end first, then the
  // file monitoring and the configuration. `unbindAll` has to come last, since each line before it
  // still resolves a service from the container.
  onTestFinished(async () => {
    (await container.getAsync(ExtensionDevelopment)).dispose();
    await (await container.getAsync(ExtensionLoader)).asyncDispose();
    await container.get(FileSystemMonitoring).asyncDispose();
    await container.get(ConfigurationRegistry).asyncDispose();
    await container.unbindAll();
  });
  return { folder, builtIn, plugins: join(data, 'plugins'), data, apiSender, container, start };
}
