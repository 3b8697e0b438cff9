/*
 * Checks what `ManagedSettingsFile` makes of a real file in a temporary folder. The first table
 * varies the bytes of the file and looks at the settings, the telemetry and the number of logged
 * errors. The second keeps the content valid and varies the security descriptors that a fake
 * `powershell.exe` reports, so that only the protection decides whether the file counts.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import type { Host } from '../host/Host.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import { ManagedSettingsFile } from './ManagedSettingsFile.ts';

const openFile = (directory: string, host: Host) =>
  new ManagedSettingsFile({
    directory,
    fileName: 'presets.json',
    subject: 'presets',
    loadedEvent: 'loaded',
    failedEvent: 'failed',
    host,
  });

// A missing file is no problem: it gives no telemetry and no logged error. Text that is cut off,
// `null` and a list all fail as `SyntaxError`, and the telemetry holds that name but nothing of
// the content.
test.each([
  { content: undefined, settings: {}, telemetry: undefined, problems: 0 },
  { content: '{"a.b":1}', settings: { 'a.b': 1 }, telemetry: { event: 'loaded' }, problems: 0 },
  { content: '\uFEFF{"a.b":1}', settings: { 'a.b': 1 }, telemetry: { event: 'loaded' }, problems: 0 },
  // As PowerShell's `>` writes it.
  {
    content: Buffer.from('\uFEFF{"a.b":1}', 'utf16le'),
    settings: { 'a.b': 1 },
    telemetry: { event: 'loaded' },
    problems: 0,
  },
  ...['{"password":"secret', 'null', '[]'].map(content => ({
    content,
    settings: {},
    telemetry: { event: 'failed', eventProperties: { error: 'SyntaxError' } },
    problems: 1,
  })),
])('reads $content as $settings', async ({ content, settings, telemetry, problems }) => {
  const directory = await createTemporaryFolder();
  if (content !== undefined) await writeFile(join(directory, 'presets.json'), content);
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  const file = openFile(directory, createTestHost());
  expect(await file.getContent()).toEqual(settings);
  // Asked after `getContent`, which is what sets the telemetry.
  expect(file.getTelemetryInfo()).toEqual(telemetry);
  expect(reported).toHaveBeenCalledTimes(problems);
  reported.mockRestore();
});

const OWN = '(A;ID;FA;;;SY)(A;ID;FA;;;BA)';
/**
 * The last entry lets users read only: 0x1200a9 shares no bit with the harmful rights for a file,
 * 0x500d0006. The 0x1301bf used further down shares 0x10006 with them, so that file is refused.
 */
const FILE = `O:BAG:SYD:AI${OWN}(A;ID;0x1200a9;;;BU)`;
// As Windows makes it: everybody may add files, and whoever makes one owns it.
const FOLDER = `O:BAG:SYD:AI${OWN}(A;OICIIOID;GA;;;CO)(A;OICIID;0x1200a9;;;BU)(A;CIID;DCLCRPCR;;;BU)`;
const SOMEBODY = 'S-1-5-21-1-2-3-1001';

test.each([
  ['is the administrator’s', FILE, FOLDER, true],
  ['the system has put there', FILE.replace('O:BA', 'O:S-1-5-18'), FOLDER, true],
  ['is somebody else’s', FILE.replace('O:BA', `O:${SOMEBODY}`), FOLDER, false],
  ['somebody else may write', `${FILE}(A;;0x1301bf;;;${SOMEBODY})`, FOLDER, false],
  ['everybody may take over', `${FILE}(A;;RCWO;;;WD)`, FOLDER, false],
  ['anybody may do anything with', 'O:BAG:SYD:NO_ACCESS_CONTROL', FOLDER, false],
  ['lies in somebody else’s folder', FILE, FOLDER.replace('O:BA', `O:${SOMEBODY}`), false],
  ['somebody else may delete', FILE, `${FOLDER}(A;;DT;;;${SOMEBODY})`, false],
  ['Windows says nothing of', '', '', false],
])('on Windows, a file counts or not that %s', async (_case, file, folder, counts) => {
  const directory = await createTemporaryFolder();
  await writeFile(join(directory, 'presets.json'), '{"a.b":1}');
  // Stands in for `Get-Acl`: `printf` repeats its format for each argument, which gives one
  // descriptor a line, with the line ends of Windows.
  const answer = `#!/bin/sh\nprintf '%s\\r\\n' '${file}' '${folder}'\n`;
  await writeFile(join(directory, 'powershell.exe'), answer, { mode: 0o700 });
  const reported = vi.spyOn(console, 'error').mockReturnValue();
  // `PATH` holds nothing but the temporary folder, so the script is what gets started as
  // `powershell.exe`.
  const host = createTestHost({ platform: 'win32', env: { PATH: directory } });
  expect(await openFile(directory, host).getContent()).toEqual(counts ? { 'a.b': 1 } : {});
  expect(reported).toHaveBeenCalledTimes(counts ? 0 : 1);
  reported.mockRestore();
});
