/*
 * Sets up what a test of the whole extension needs, then activates it. The real registry,
 * Kubernetes client and port search take the place of the fake API's members, while `kind` is a
 * script put first in the PATH. Engines are connected to the given socket and must be attached
 * before activation. The caller gets the provider that the extension made and has to call `stop`
 * itself.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { EngineType, Uri } from '@velkor-desktop/api';
import { startFakeApi } from '@velkor-desktop/api/testing';
import {
  containerEngine,
  kubernetes,
  net,
  process as programs,
  provider,
} from '@velkor-desktop/api/testing/module';
import { createContainerEngine } from '@velkor-desktop/main/extensions/api/createContainerEngine';
import { getFreePort } from '@velkor-desktop/main/ports/freePorts';
import { createTestKubernetesClient } from '@velkor-desktop/main/testing/cluster/createTestKubernetesClient';
import { createTestContainerRegistry } from '@velkor-desktop/main/testing/createTestContainerRegistry';
import { createTestExec } from '@velkor-desktop/main/testing/createTestExec';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { eventually } from '@velkor-desktop/testing/eventually';
import { onTestFinished, vi } from 'vitest';
import { activate, deactivate } from '../extension.ts';
import { kindProgram } from './kindProgram.ts';

interface Options {
  /** By name. */
  engines?: Record<string, EngineType>;
  /**
   * When false, no `kind` script is written; the rest of the PATH is still searched.
   */
  hasKind?: boolean;
}

/** Starts the extension with the application's own engines, programs and kubeconfig behind its API. */
export async function startExtension(
  { socketPath }: DockerEngine,
  { engines = { one: 'docker' }, hasKind = true }: Options = {},
) {
  for (const method of ['debug', 'log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  const folder = await createTemporaryFolder();
  const programFolder = join(folder, 'bin');
  await mkdir(programFolder);
  // Without the right to execute, the script couldn't be run from the PATH.
  if (hasKind) await writeFile(join(programFolder, 'kind'), kindProgram(), { mode: 0o755 });
  vi.stubEnv('PATH', `${programFolder}:${process.env.PATH}`);
  // The engine isn't the one that the Docker CLI asks by itself.
  vi.stubEnv('DOCKER_HOST', 'unix:///nowhere');
  // Registers with the running test, so this function has to be called from within one.
  onTestFinished(() => void vi.unstubAllEnvs());

  const { registry, connect } = await createTestContainerRegistry();
  const { client, kubeconfig } = await createTestKubernetesClient({});
  const api = startFakeApi({
    storagePath: join(folder, 'storage'),
    extensionPath: join(import.meta.dirname, '..', '..'),
  });
  // The members are replaced inside the existing object, because the extension imports that same
  // object and would not see a new one.
  Object.assign(containerEngine, createContainerEngine(undefined, { containerProviderRegistry: registry }));
  registry.events.onEvent(event => api.fire('containerEngine.onEvent', event));
  Object.assign(kubernetes, {
    getKubeconfig: () => client.getKubeconfig(),
    setKubeconfig: (location: Uri) => client.setKubeconfig(location),
    createResources: (context: string, objects: unknown[]) =>
      client.manifests.createResources(context, objects),
  });
  net.getFreePort = getFreePort;
  programs.exec = (command, args, options) => createTestExec()(command, args, options);

  const engineProvider = provider.createProvider({ id: 'test', name: 'Test', status: 'started' });
  for (const [name, type] of Object.entries(engines)) {
    connect(name, socketPath, type);
    engineProvider.registerContainerProviderConnection({
      name,
      type,
      endpoint: { socketPath },
      status: () => 'started',
    });
  }
  // Attaching goes on in the background after `connect`; the extension shall find all engines
  // there when it starts.
  await eventually(() => {
    if (registry.connections.attached.length < Object.keys(engines).length) throw new Error('Not attached');
  });
  const temporaryFolder = join(folder, 'tmp');
  await mkdir(temporaryFolder);
  // Set only now, so that the folders made above lie elsewhere and a test can see what the
  // extension itself leaves in this one.
  vi.stubEnv('TMPDIR', temporaryFolder);
  activate(api.context);
  // Looked up right after activation, so `activate` has to create its provider before it first
  // waits for anything.
  const kind = api.providers.find(({ id }) => id === 'kind');
  if (!kind) throw new Error('The extension has made no provider');
  const stop = (): void => {
    deactivate();
    api.stop();
  };
  return { api, kind, kubeconfig, temporaryFolder, stop };
}
