/*
 * Activates the extension against a fake API and lets the real Docker CLI, on the same temporary
 * folder, confirm which contexts exist.
 */
import { startFakeApi } from '@velkor-desktop/api/testing';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { eventually } from '@velkor-desktop/testing/eventually';
import { expect, test } from 'vitest';
import { activate, deactivate } from './extension.ts';
import { createDockerCli } from './testing/createDockerCli.ts';

test('offers contexts to other extensions, and leaves nothing behind when it stops', async () => {
  const folder = await createTemporaryFolder();
  const docker = createDockerCli(folder);
  const api = startFakeApi({ configuration: { 'docker.config': folder } });
  const { createContext, removeContext } = await activate(api.context);
  // activate() does not await the setup it starts, so the value may appear a little later.
  await eventually(() => expect(api.contextValues.size).toBe(1));

  const endpoints = { docker: { host: 'unix:///velkor.sock' } };
  await createContext({ name: 'velkor', metadata: { description: '' }, endpoints });
  await createContext({ name: 'other', metadata: { description: '' }, endpoints });
  await removeContext('other');
  expect(await docker('context', 'ls', '--format', '{{.Name}}')).toBe('default\nvelkor');

  deactivate();
  api.stop();
  // A listener that outlived the stop could still react to this change; the current context has to
  // stay at default.
  api.changeSetting('docker.cli.context', 'velkor');
  expect(api.providers).toEqual([]);
  expect(await docker('context', 'inspect', '--format', '{{.Name}}')).toBe('default');
});
