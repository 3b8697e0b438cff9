/*
 * Drives the page of command-line tools through its buttons, with the bridge faked and the tools
 * put straight into their store. The first test holds an installation open while the page is
 * replaced, lets it fail and then repeats it with success. The second compares a tool whose
 * version the user must select with one that has a new version on offer.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { CliToolInfo } from '@velkor-desktop/core-api/cli-tool-info';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import CliToolSettingsScreen from '../CliToolSettingsScreen.svelte';
import { cliToolInfos } from './cliToolInfos.ts';

const tool: CliToolInfo = {
  id: 'acme.one.kind',
  name: 'kind',
  displayName: 'Kind',
  description: '',
  state: 'registered',
  images: {},
  extensionInfo: {
    id: 'acme.one',
    label: 'One',
    version: '1.0.0',
    publisher: 'acme',
    name: 'one',
    extensionPath: '/one',
  },
  canUpdate: true,
  canInstall: true,
};

test('a tool is installed once at a time, whatever page is shown, and says when that failed', async () => {
  // The failure below is logged by the code under test; this keeps it out of the output.
  vi.spyOn(console, 'error').mockReturnValue();
  // Leaves the installation pending until the test itself rejects it.
  const { promise, reject } = Promise.withResolvers<void>();
  page.answer({
    selectCliToolVersionToInstall: async () => '1.2.0',
    installCliTool: () => promise,
    getUrlProtocol: async () => 'velkor-desktop',
  });
  cliToolInfos.set([tool]);
  const screen = await render(CliToolSettingsScreen);
  await screen.getByRole('button', { name: 'Install Kind' }).click();
  await expect.poll(() => window.installCliTool).toHaveBeenCalledOnce();
  // The running action lives in the shared cliToolActions, not in the page, so the next page must
  // find the button disabled.
  await screen.unmount();
  const again = await render(CliToolSettingsScreen);
  const install = again.getByRole('button', { name: 'Install Kind' });
  await expect.element(install).toBeDisabled();

  reject(new Error('offline'));
  await expect.element(again.getByText('Unable to install Kind to version 1.2.0.')).toBeVisible();
  // Success shows in two ways: the store now has a version, and the error of the first attempt is
  // gone.
  page.answer({ installCliTool: async () => cliToolInfos.set([{ ...tool, version: '1.2.0' }]) });
  await install.click();
  await expect.element(again.getByText('kind v1.2.0')).toBeVisible();
  await expect.element(again.getByText('Unable to install')).not.toBeInTheDocument();
  vi.restoreAllMocks();
});

test('an update without a selected version is none', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  page.answer({
    selectCliToolVersionToUpdate: () => Promise.reject(new Error('No version selected')),
    updateCliTool: async () => {},
    getUrlProtocol: async () => 'velkor-desktop',
  });
  // The first tool has no new version, so its button leads to the selection, which is rejected;
  // Lima goes straight to 2.0.0.
  cliToolInfos.set([
    { ...tool, version: '1.0.0' },
    { ...tool, id: 'lima', displayName: 'Lima', version: '1.0.0', newVersion: '2.0.0' },
  ]);
  const screen = await render(CliToolSettingsScreen);
  await screen.getByRole('button', { name: 'Upgrade/Downgrade' }).click();
  await screen.getByRole('button', { name: 'Update available' }).click();
  await expect.poll(() => window.updateCliTool).toHaveBeenCalledOnce();
  // The fourth argument, the log callback, is left out of the comparison.
  expect(vi.mocked(window.updateCliTool).mock.calls[0]?.slice(0, 3)).toEqual(['lima', 'lima', '2.0.0']);
  await expect.element(screen.getByText('Check why it failed')).not.toBeInTheDocument();
  vi.restoreAllMocks();
});
