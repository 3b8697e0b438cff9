/*
 * Drives a real Telemetry over settings files in a temporary folder, with a recording client in
 * place of the analytics service. startTelemetry() writes the files, calls init() and hands back
 * `sent`, the calls to the client in order, which the tests mostly compare through names(). Since
 * track() gives nothing to wait for, they poll with vi.waitFor. With the `agreed` settings sending
 * begins by itself; without them events wait until configureTelemetry() is called or
 * `telemetry.enabled` changes.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test, vi } from 'vitest';
import { DefaultConfiguration } from '../configuration/DefaultConfiguration.ts';
import { LockedConfiguration } from '../configuration/LockedConfiguration.ts';
import { ApplicationDirectories } from '../directories/ApplicationDirectories.ts';
import { product } from '../product/product.ts';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { createTestHost } from '../testing/createTestHost.ts';
import type { AnalyticsClient } from './AnalyticsClient.ts';
import { CiDetection } from './CiDetection.ts';
import type { SegmentAnalytics } from './SegmentAnalytics.ts';
import { Telemetry } from './Telemetry.ts';

type Sent = { call: string; name?: string; properties?: Record<string, unknown> };

/**
 * What a test varies: the environment, the key of the build, the user's own settings, and the
 * settings that an administrator presets and locks.
 */
interface Setup {
  env?: NodeJS.ProcessEnv;
  key?: string;
  settings?: Record<string, unknown>;
  locked?: Record<string, unknown>;
}

async function startTelemetry({ env = {}, key = 'key', settings = {}, locked }: Setup = {}) {
  const folder = await createTemporaryFolder();
  await writeFile(join(folder, 'settings.json'), JSON.stringify(settings));
  // An administrator's setting takes two files: one holds the values, the other lists the keys
  // that the user can't override. Both lie in the same folder as the user's settings, since
  // `managedDefaults` points there too.
  if (locked) {
    await writeFile(join(folder, 'default-settings.json'), JSON.stringify(locked));
    await writeFile(join(folder, 'locked.json'), JSON.stringify({ locked: Object.keys(locked) }));
  }
  const configurationRegistry: IConfigurationRegistry = await createTestConfigurationRegistry({ folder });
  const directories = new ApplicationDirectories({
    configuration: folder,
    data: folder,
    managedDefaults: folder,
  });
  const host = createTestHost({ homeFolder: folder, env });
  const defaults = new DefaultConfiguration(directories, host);
  // init() is synchronous and asks the defaults for their telemetry info at once, so their content
  // is read beforehand.
  await defaults.getContent();

  const sent: Sent[] = [];
  const client: AnalyticsClient = {
    identify: () => sent.push({ call: 'identify' }),
    track: ({ event, properties }) => sent.push({ call: 'track', name: event, properties }),
    page: ({ name }) => sent.push({ call: 'page', name }),
    closeAndFlush: async () => {
      sent.push({ call: 'closeAndFlush' });
    },
    discard: () => sent.push({ call: 'discard' }),
  };
  // Each connection yields the same client, so `sent` goes on in one list even when Telemetry
  // drops its client after a refusal and connects anew.
  const connect = vi.fn(async () => client);
  // Feedback bypasses the client's queue through deliver(); recording it as a tracked event makes
  // it show up in `sent` as well.
  const deliver = vi.fn<SegmentAnalytics['deliver']>(async (_key, event) => client.track(event));
  const telemetry = new Telemetry(
    configurationRegistry,
    defaults,
    new LockedConfiguration(directories, host),
    new CiDetection(host),
    host,
    { ...product, telemetry: { ...product.telemetry, key } },
    new RecordingShell(),
    { connect, deliver },
  );
  // Also runs for tests that have disposed of it themselves; the additional closeAndFlush then
  // comes after their assertions.
  onTestFinished(() => telemetry.asyncDispose());
  telemetry.init();
  // Tracked events and pages appear under their own name, the other calls, such as identify or
  // discard, under the name of the method.
  const names = () => sent.map(({ call, name }) => name ?? call);
  return { telemetry, configurationRegistry, sent, names, connect, deliver };
}

const agreed = { 'telemetry.check': true };

test('sends nothing, and loads no library for it, before the user agrees; then all, in order', async () => {
  const { telemetry, sent, names, connect } = await startTelemetry();
  telemetry.track('first', { a: 1 });
  telemetry.aggregateTrack('burst', { n: 1 });
  telemetry.track('second');
  telemetry.aggregateTrack('burst', { n: 2 });
  // Leaves time for a connection that might have been started in the background.
  await new Promise(resolve => setTimeout(resolve, 20));
  expect(connect).not.toHaveBeenCalled();

  // Both calls share one run of the configuration, or identify and startup would appear twice. The
  // second "burst" joined the first one's entry in the waiting list, which is why it is sent ahead
  // of "second".
  await Promise.all([telemetry.configureTelemetry(), telemetry.configureTelemetry()]);
  await vi.waitFor(() => expect(names()).toEqual(['identify', 'startup', 'first', 'burst', 'second']));
  expect(sent[2]?.properties).toEqual({ app_name: 'Test', app_version: '1.2.3', a: 1 });
  expect(sent[3]?.properties).toMatchObject({ aggregated: [{ n: 1 }, { n: 2 }] });
});

// Checks that there is no connection, which is stricter than an empty `sent`. The first two cases
// are silent from init() on; the other two stay waiting, and each event is dropped because
// telemetry is not enabled.
test.each([
  ['a build service', { env: { CI: 'true' } }],
  ['a build without a key', { key: '' }],
  ['a user who has refused', { settings: { ...agreed, 'telemetry.enabled': false } }],
  ['an administrator who refuses for all', { locked: { 'telemetry.enabled': false } }],
])('sends nothing for %s', async (_case, setup: Setup) => {
  const { telemetry, connect } = await startTelemetry(setup);
  telemetry.track('event');
  await telemetry.configureTelemetry();
  telemetry.track('event');
  telemetry.aggregateTrack('event', {}, 1);
  await telemetry.asyncDispose();
  expect(connect).not.toHaveBeenCalled();
});

test('stops at once when the user refuses', async () => {
  const { telemetry, configurationRegistry, names } = await startTelemetry({ settings: agreed });
  const changes: boolean[] = [];
  telemetry.onDidChangeTelemetryEnabled(enabled => changes.push(enabled));
  // Only after startup do events bypass the waiting list, so the burst below gets a real timer,
  // which the refusal has to clear.
  await vi.waitFor(() => expect(names()).toContain('startup'));

  telemetry.aggregateTrack('burst', {}, 10);
  await configurationRegistry.updateConfigurationValue('telemetry.enabled', false);
  telemetry.track('event');
  await vi.waitFor(() => expect(names()).toEqual(['identify', 'startup', 'discard']));

  await configurationRegistry.updateConfigurationValue('telemetry.enabled', true);
  telemetry.track('later');
  await telemetry.asyncDispose();
  // No second identify or startup: the state stayed "sending" through the refusal, so "later"
  // merely connects again. The exact list also proves that the burst never came.
  expect(names().slice(3)).toEqual(['later', 'shutdown', 'closeAndFlush']);
  expect(changes).toEqual([false, true]);
});

test('forgets what was recorded before a refusal, and takes a choice in the preferences for an answer', async () => {
  const { telemetry, configurationRegistry, names } = await startTelemetry();
  telemetry.track('before');
  await configurationRegistry.updateConfigurationValue('telemetry.enabled', false);
  await configurationRegistry.updateConfigurationValue('telemetry.enabled', true);
  telemetry.track('after');
  // No discard appears, because no client existed yet when the user refused.
  await vi.waitFor(() => expect(names()).toEqual(['identify', 'startup', 'after']));
  expect(configurationRegistry.getConfiguration('telemetry').get('check')).toBe(true);
});

test('keeps only the last events for a user who may never answer', async () => {
  const { telemetry, sent, names } = await startTelemetry();
  for (let n = 1; n <= 1000; n++) telemetry.track(`single ${n}`);
  for (let n = 1; n <= 1000; n++) telemetry.aggregateTrack('burst', { n });
  await telemetry.configureTelemetry();
  await vi.waitFor(() => expect(names()).toContain('burst'));
  // The singles leave 501 to 1000 waiting, 500 in all. The burst takes one more place and pushes
  // out "single 501"; its later occurrences join that entry and have a limit of 500 of their own.
  expect(names().slice(0, 3)).toEqual(['identify', 'startup', 'single 502']);
  expect(sent.at(-1)?.properties?.aggregated).toHaveLength(500);
});

// A refusal leaves the state at "waiting", not "silent"; otherwise enabling telemetry later in the
// same run would start nothing.
test('starts at once when a user who has refused thinks better of it', async () => {
  const settings = { ...agreed, 'telemetry.enabled': false };
  const { telemetry, configurationRegistry, names } = await startTelemetry({ settings });
  telemetry.track('before');
  await configurationRegistry.updateConfigurationValue('telemetry.enabled', true);
  telemetry.track('after');
  await vi.waitFor(() => expect(names()).toEqual(['identify', 'startup', 'after']));
});

test('sends one event for a burst, some time after its last occurrence', async () => {
  const { telemetry, sent, names } = await startTelemetry({ settings: agreed });
  await vi.waitFor(() => expect(names()).toContain('startup'));
  for (const n of [1, 2, 3]) {
    // Occurrences come at about 0, 30 and 60 ms, and each restarts the 60 ms timer. At the check
    // below, about 90 ms in, the first timer would long have fired, while the restarted one is due
    // at about 120 ms.
    telemetry.aggregateTrack('burst', { n }, 60);
    await new Promise(resolve => setTimeout(resolve, 30));
  }
  expect(names()).not.toContain('burst');
  await vi.waitFor(() => expect(names()).toContain('burst'));
  expect(sent.at(-1)?.properties).toMatchObject({ aggregated: [{ n: 1 }, { n: 2 }, { n: 3 }] });
});

test('waits for the last events at the end', async () => {
  const { telemetry, names } = await startTelemetry({ settings: agreed });
  await vi.waitFor(() => expect(names()).toContain('startup'));
  // With the default delay of ten seconds, the burst can arrive in time only because
  // asyncDispose() sends it early, before it falls silent.
  telemetry.aggregateTrack('burst');
  await telemetry.asyncDispose();
  expect(names()).toEqual(['identify', 'startup', 'burst', 'shutdown', 'closeAndFlush']);
});

test('tells of a failure no more than its kind', async () => {
  const { telemetry, sent, names } = await startTelemetry({ settings: agreed });
  // Stands in for the name as well as the message, so that neither can reach the service
  // unnoticed.
  const message = 'docker pull registry.example.com/secret';
  const error = new RunError({
    name: message,
    message,
    exitCode: 2,
    ...{ command: 'docker', killed: false },
    stdout: 'password',
    stderr: '',
  });
  telemetry.track('single', { error });
  telemetry.aggregateTrack('burst', { error }, 1);
  // Nothing waits for startup here, so both events may still pass through the waiting list; only
  // their arrival matters. The burst shows that errors nested in the `aggregated` array are
  // reduced too.
  await vi.waitFor(() => expect(names()).toEqual(expect.arrayContaining(['single', 'burst'])));
  const described = { name: 'RunError', exitCode: 2 };
  expect(sent.find(({ name }) => name === 'single')?.properties?.error).toEqual(described);
  expect(sent.find(({ name }) => name === 'burst')?.properties?.aggregated).toEqual([{ error: described }]);
});

test('sends feedback also of users who have agreed to nothing else', async () => {
  const { telemetry, sent, names } = await startTelemetry();
  telemetry.track('event');
  await telemetry.sendFeedback({ category: 'developers', rating: 4, comment: 'quick' });
  // The feedback identifies the user first, as nothing has been sent yet, but doesn't release
  // "event", which goes on waiting for an answer.
  expect(names()).toEqual(['identify', 'feedback']);
  expect(sent[1]?.properties).toMatchObject({ rating: 4, comment: 'quick' });
});

test('says why feedback has not been sent', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const feedback = { category: 'developers', rating: 4 };
  const { telemetry, deliver } = await startTelemetry();
  // Fails just the next delivery. The build without a key is refused earlier, before anything
  // connects, and so gets a different message.
  deliver.mockRejectedValueOnce(new Error('ENOTFOUND'));
  await expect(telemetry.sendFeedback(feedback)).rejects.toThrow("Your feedback couldn't be sent");
  const { telemetry: withoutKey } = await startTelemetry({ key: '' });
  await expect(withoutKey.sendFeedback(feedback)).rejects.toThrow("This build can't send feedback");
  log.mockRestore();
});

test('tells of the files with which an administrator presets settings', async () => {
  const { names } = await startTelemetry({ settings: agreed, locked: { 'theme.dark': true } });
  // init() records this event right after it starts configuring, so it waits in the list and
  // follows startup.
  await vi.waitFor(() => expect(names()).toContain('managedConfigurationEnabled'));
});
