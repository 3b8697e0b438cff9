import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { ManagedSettingsFile } from './ManagedSettingsFile.ts';

test.each([
  { content: undefined, settings: {}, telemetry: undefined, problems: 0 },
  { content: '{"a.b":1}', settings: { 'a.b': 1 }, telemetry: { event: 'loaded' }, problems: 0 },
  { content: '\uFEFF{"a.b":1}', settings: { 'a.b': 1 }, telemetry: { event: 'loaded' }, problems: 0 },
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
  const file = new ManagedSettingsFile({
    directory,
    fileName: 'presets.json',
    subject: 'presets',
    loadedEvent: 'loaded',
    failedEvent: 'failed',
  });
  expect(await file.getContent()).toEqual(settings);
  expect(file.getTelemetryInfo()).toEqual(telemetry);
  expect(reported).toHaveBeenCalledTimes(problems);
  reported.mockRestore();
});
