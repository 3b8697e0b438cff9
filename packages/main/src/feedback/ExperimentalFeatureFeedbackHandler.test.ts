/*
 * Drives the feedback handler with a real settings file, a fixed clock and dialogs that stay open
 * until a test answers them. The `start` helper writes the settings, registers the features,
 * initializes the handler and announces that extensions have started. After that the tests look at
 * which dialogs were opened, answer some of them, and compare the stored settings, the tracked
 * option and the opened links.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { IConfigurationPropertySchema } from '@velkor-desktop/core-api/configuration';
import type { MessageBoxAnswer, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test, vi } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { ExperimentalFeatureFeedbackHandler } from './ExperimentalFeatureFeedbackHandler.ts';

const DAY = 86_400_000;
/**
 * The handler gets this time from its host, so the stored times can be compared exactly.
 */
const now = 100 * DAY;
const discussion = 'https://code.velkor.example/discussions/1';

/** Starts with these settings, of which those of `lab` are experimental features, up to where extensions have started. */
async function start(
  settings: Record<string, unknown>,
  experimental: IConfigurationPropertySchema['experimental'] = {},
) {
  // The settings have to be in the folder before the registry is created from it, as the handler
  // reads their values during `init`.
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, 'settings.json'), JSON.stringify(settings));
  const registry = await createTestConfigurationRegistry({ folder });
  const feature = {
    type: 'object',
    experimental: { githubDiscussionLink: discussion, ...experimental },
  } as const;
  // This must come before `init`, which goes once through the properties known by then.
  // `lab.plain` has no experimental part, so the handler passes it over.
  registry.registerConfigurations([
    {
      id: 'lab',
      title: 'Lab',
      properties: { 'lab.newList': feature, 'lab.other': feature, 'lab.plain': { type: 'object' } },
    },
  ]);

  const apiSender = new RecordingApiSender();
  const dialogs: { options: MessageBoxOptions; answer(answer: MessageBoxAnswer): void }[] = [];
  // The promise is settled only by the test, through the `answer` kept beside the options, so a
  // dialog can be left open while other things happen.
  const showMessageBox = (options: MessageBoxOptions) =>
    new Promise<MessageBoxAnswer>(answer => dialogs.push({ options, answer }));
  const track = vi.fn();
  const openExternal = vi.fn(async (_link: string) => {});
  const handler = new ExperimentalFeatureFeedbackHandler(
    registry,
    { showMessageBox },
    { track },
    apiSender,
    { openExternal },
    { now: () => new Date(now) },
  );
  // `init` collects the reminders and subscribes to the event, so it has to run before the event
  // is sent.
  handler.init();
  apiSender.send('extensions-started');
  return {
    registry,
    dialogs,
    track,
    openExternal,
    settingOf: (key: string) => registry.getConfigurationValue(key),
  };
}

/**
 * One millisecond in the past: enough, since the handler passes over only times later than now.
 */
const due = { remindAt: now - 1, disabled: false };

test('does not ask about a feature that has just been switched on, or is off', async () => {
  const { dialogs, settingOf } = await start({
    'lab.newList': { columns: 3 },
    'lab.other': false,
    'lab.plain': {},
  });
  expect(dialogs).toEqual([]);
  // The setting had no time yet, so `init` stores one two days ahead and keeps `columns` beside
  // it.
  expect(settingOf('lab.newList')).toEqual({ columns: 3, remindAt: now + 2 * DAY, disabled: false });
  expect(settingOf('lab.other')).toBe(false);
  expect(settingOf('lab.plain')).toEqual({});
});

test('keeps the value of a feature that is no object', async () => {
  const { settingOf } = await start({ 'lab.newList': true });
  // There is no room for a reminder in `true`, so the handler keeps it in memory only and the
  // setting isn't overwritten with an object.
  expect(settingOf('lab.newList')).toBe(true);
});

test.each([
  ['the time has not come', { 'lab.newList': { remindAt: now + 1, disabled: false } }],
  ['the user wants no more of it', { 'lab.newList': { ...due, disabled: true } }],
  ['the user wants no such reminders', { 'lab.newList': due, 'feedback.dialog': false }],
])('does not ask when %s', async (_case, settings) => {
  const { dialogs, settingOf } = await start(settings);
  expect(dialogs).toEqual([]);
  expect(settingOf('lab.newList')).toEqual(settings['lab.newList']);
});

test('asks about each feature that is due, without waiting for the answers', async () => {
  const { dialogs, track, settingOf } = await start({ 'lab.newList': due, 'lab.other': due });
  expect(dialogs.map(({ options }) => options.message)).toEqual([
    expect.stringContaining(`[lab new List](${discussion})`),
    expect.stringContaining(`[lab other](${discussion})`),
  ]);
  expect(dialogs[0]?.options.footerMarkdownDescription).toBe(
    `:button[fa-thumbs-up]{command=openExternal args='["${discussion}"]'} :button[fa-thumbs-down]{command=openExternal args='["${discussion}"]'}`,
  );
  // Only the second dialog is answered; the first stays open and its setting unchanged. An answer
  // without a response counts as dismissed, which asks again in two days.
  dialogs[1]?.answer({});
  // Tracking comes last in handling an answer, after the setting's update has been started, so the
  // tests wait for it before they look at the settings.
  await vi.waitFor(() => expect(track).toHaveBeenCalledOnce());
  expect(settingOf('lab.newList')).toEqual(due);
  expect(settingOf('lab.other')).toEqual({ remindAt: now + 2 * DAY, disabled: false });
});

test('shows the picture of a feature that has one', async () => {
  const { dialogs } = await start({ 'lab.newList': due }, { image: 'data:image/webp;base64,AA==' });
  expect(dialogs[0]?.options.footerMarkdownDescription).toBe(
    ':image[lab new List]{src="data:image/webp;base64,AA==" title="lab new List"}',
  );
});

const later = 'Remind me later';
const share = 'Share Feedback on GitHub';

// Each row has the answer, the option that is tracked and the setting afterwards. The index in the
// dropdown plus one gives the days, so index 1 means two days, while index 2 switches the reminder
// off and keeps its time. After sharing, the time is undefined, which `toEqual` treats like a
// missing property.
test.each<[MessageBoxAnswer, string, object]>([
  [{ response: share }, share, { disabled: false }],
  [{ response: later, dropdownIndex: 0 }, 'Remind me tomorrow', { remindAt: now + DAY, disabled: false }],
  [
    { response: later, dropdownIndex: 1 },
    'Remind me in 2 days',
    { remindAt: now + 2 * DAY, disabled: false },
  ],
  [{ response: later, dropdownIndex: 2 }, "Don't show again", { ...due, disabled: true }],
  [{}, 'Dismissed', { remindAt: now + 2 * DAY, disabled: false }],
])('follows the answer %j', async (answer, option, stored) => {
  const { dialogs, track, openExternal, settingOf } = await start({ 'lab.newList': due });
  dialogs[0]?.answer(answer);
  await vi.waitFor(() => expect(track).toHaveBeenCalledWith('experimentalFeatureFeedback', { option }));
  expect(settingOf('lab.newList')).toEqual(stored);
  // The discussion is opened for the share button alone, and just once.
  expect(openExternal.mock.calls).toEqual(option === share ? [[discussion]] : []);
});

test('leaves a feature off that was switched off while the question was open', async () => {
  const { dialogs, registry, track, settingOf } = await start({ 'lab.newList': due });
  // The handler still has its reminder from the start, but reads the setting anew before it saves.
  // It finds `false` there and writes nothing, so the dismissal can't switch the feature on again.
  await registry.updateConfigurationValue('lab.newList', false);
  dialogs[0]?.answer({});
  await vi.waitFor(() => expect(track).toHaveBeenCalled());
  expect(settingOf('lab.newList')).toBe(false);
});
