import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { importSocat } from '@velkor-desktop/testing/publishDockerDesktopExtension';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { TokenRegistry } from '@velkor-desktop/testing/TokenRegistry';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import { ImageRegistry } from '../../imageRegistry/ImageRegistry.ts';
import { connectTestEngine } from '../../testing/connectTestEngine.ts';
import { createTestExtensionHost } from '../../testing/createTestExtensionHost.ts';
import { publishImage } from '../../testing/publishImage.ts';
import { ExtensionInstaller } from '../installation/ExtensionInstaller.ts';
import { ContributionManager } from './ContributionManager.ts';

const metadata = {
  ui: { tools: { title: 'Tools', root: 'ui', src: 'index.html' } },
  vm: { image: `\${DESKTOP_PLUGIN_IMAGE}` },
};

const toDockerfile = (version: string, command: string): string => `FROM busybox
LABEL org.opencontainers.image.title=Tools org.opencontainers.image.description="For tests" \\
  org.opencontainers.image.vendor=Acme org.opencontainers.image.version=v${version} \\
  com.docker.desktop.extension.api.version=0.3.4
COPY . /
STOPSIGNAL SIGKILL
CMD ["${command}", "1000"]`;

test('a new image under the same tag brings its own backend, unless that does not start', async () => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  onTestFinished(() => void vi.restoreAllMocks());
  const [engine, registry] = await Promise.all([startDockerEngine(), TokenRegistry.start()]);
  onTestFinished(async () => void (await Promise.all([engine.dispose(), registry.dispose()])));
  await importSocat(engine);
  await engine.forwardPort(Number(new URL(`https://${registry.location}`).port), { toEngine: true });

  const { container, folder, start } = await createTestExtensionHost();
  await start();
  const connection = connectTestEngine(container, engine.socketPath);
  onTestFinished(() => void connection.dispose());
  const { connections, imageTransfers } = container.get(ContainerProviderRegistry);
  await vi.waitFor(() => expect(connections.attached).toHaveLength(1));
  const manager = container.get(ContributionManager);
  await manager.init();
  const installer = await container.getAsync(ExtensionInstaller);

  const install = async (version: string, command: string): Promise<void> => {
    const image = join(folder, version);
    await mkdir(join(image, 'ui'), { recursive: true });
    await writeFile(join(image, 'ui', 'index.html'), version);
    await writeFile(join(image, 'metadata.json'), JSON.stringify(metadata));
    await writeFile(join(image, 'Dockerfile'), toDockerfile(version, command));
    await installer.installFromImage(await publishImage(engine, registry, image, 'tools'), () => {});
  };
  const findVersions = async (): Promise<unknown> => {
    const label = 'label=io.velkor-desktop.vm-service=true';
    const backend = await engine.docker('ps', '--quiet', '--filter', label);
    const backendVersion = await engine.docker('exec', backend, 'cat', '/ui/index.html');
    return [...manager.listContributions().map(({ version }) => version), backendVersion];
  };
  await install('1', 'sleep');
  expect(await findVersions()).toEqual(['1', '1']);
  expect(manager.listContributions()).toMatchObject([{ description: 'For tests', publisher: 'Acme' }]);

  // Only the application has it.
  const login = { source: 'test', username: 'reader', secret: 'secret', serverUrl: registry.location };
  container.get(ImageRegistry).registerRegistry(login);
  registry.asksFor = 'login';
  const pull = imageTransfers.pullImage.bind(imageTransfers);
  let pageMeanwhile = '';
  vi.spyOn(imageTransfers, 'pullImage').mockImplementationOnce(async (...image) => {
    const [{ storagePath = '' } = {}] = manager.listContributions();
    pageMeanwhile = await readFile(join(storagePath, 'ui', 'index.html'), 'utf-8');
    await pull(...image);
  });
  await install('2', 'sleep');
  expect(await findVersions()).toEqual(['2', '2']);
  expect(pageMeanwhile).toBe('1');

  await expect(install('3', 'missing')).rejects.toThrow('exec: "missing"');
  expect(await findVersions()).toEqual(['2', '2']);
});
