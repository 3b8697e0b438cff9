/*
 * Sends two installation requests, one that succeeds and one that fails, and compares all that the
 * page receives.
 */
import { extensionInstaller } from '@velkor-desktop/core-api/bridge/extensionInstaller';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, test } from 'vitest';
import { PageRequests } from '../../ipc/PageRequests.ts';
import { PageStreams } from '../../ipc/PageStreams.ts';
import { handleInstallationRequests } from './handleInstallationRequests.ts';

test('the page that asked hears how the installation goes, and how it ended', async () => {
  const shell = new RecordingShell();
  const page = shell.windows.create({}).webContents;
  const requests = new PageRequests(shell.messages, () => true);
  const streams = new PageStreams(requests, (...message) => page.send(...message));
  // Logs the `catalogId` that it got, so the expected lines also show that it was passed on, or
  // was undefined.
  const installFromImage = async (image: string, log: (line: string) => void, catalogId?: string) => {
    log(`${catalogId}: 45%`);
    if (image === 'broken') throw new Error('No extension');
    return 'Installed';
  };
  handleInstallationRequests(requests, { installFromImage }, { updateExtension: async () => {} }, streams);
  const channel = extensionInstaller.channel('extensionInstallFromImage');
  shell.messages.send(page, channel, 'tool', 1, 'acme.tool');
  // The first request's three messages are awaited before the second is sent, so that the two
  // don't mix.
  await expect.poll(() => page.sent.length).toBe(3);
  shell.messages.send(page, channel, 'broken', 2, undefined);
  // The result comes as a last log line before the end; a failure sends an error and no end.
  await expect
    .poll(() => page.sent.slice(0))
    .toEqual([
      [`${channel}-log`, 1, 'acme.tool: 45%'],
      [`${channel}-log`, 1, 'Installed'],
      [`${channel}-end`, 1],
      [`${channel}-log`, 2, 'undefined: 45%'],
      [`${channel}-error`, 2, 'No extension'],
    ]);
});
