/*
 * Runs the real analytics library through SegmentAnalytics and replaces only the global `fetch`,
 * so the tests see the requests that would leave the machine. The tests of connect() queue events
 * on a client and let closeAndFlush() push them out; the test of deliver() needs no flush, since
 * that method settles with its one event.
 */
import { RecordingShell } from '@velkor-desktop/shell/testing/RecordingShell';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { createEventContext } from './createEventContext.ts';
import { createUserTraits } from './createUserTraits.ts';
import { SegmentAnalytics } from './SegmentAnalytics.ts';

test('sends events in the form that the analytics service takes', async () => {
  const bodies: string[] = [];
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => {
    bodies.push(body);
    return new Response('{"success":true}');
  });
  onTestFinished(() => void vi.unstubAllGlobals());

  // The one LANG value feeds three expectations: "de_AT.UTF-8" becomes the locale "de-AT" in the
  // traits and in the context, and the country "AT".
  const host = createTestHost({ env: { LANG: 'de_AT.UTF-8' } });
  const event = {
    anonymousId: 'someone',
    context: createEventContext(host, new RecordingShell().app),
    integrations: { All: true },
  };
  const client = await new SegmentAnalytics().connect('key');
  client.identify({ anonymousId: 'someone', traits: await createUserTraits(host) });
  client.track({ ...event, event: 'opened', properties: { a: 1 } });
  client.page({ ...event, name: 'containers' });
  await client.closeAndFlush({ timeout: 1000 });

  // Parsing the joined bodies works only if all three events went out in a single request; two
  // JSON documents in a row would throw here.
  const { batch } = JSON.parse(bodies.join(''));
  expect(batch).toMatchObject([
    { type: 'identify', anonymousId: 'someone', traits: { os_name: 'Linux', locale: 'de-AT' } },
    {
      type: 'track',
      anonymousId: 'someone',
      event: 'opened',
      properties: { a: 1 },
      context: {
        ip: '0.0.0.0',
        app: { name: 'Test', version: '1.2.3' },
        os: { name: 'Linux', version: '6.1.0', arch: 'x64' },
        locale: 'de-AT',
        location: { country: 'AT' },
      },
    },
    { type: 'page', name: 'containers' },
  ]);
});

test('forgets the events that are waiting when they are no longer wanted', async () => {
  const request = vi.fn(async () => new Response('{"success":true}'));
  vi.stubGlobal('fetch', request);
  onTestFinished(() => void vi.unstubAllGlobals());
  const client = await new SegmentAnalytics().connect('key');
  client.identify({ anonymousId: 'someone', traits: {} });
  client.discard();
  // Flushing still resolves after discard(), because the client's own `httpClient` then answers
  // the library with status 200 without calling `fetch`.
  await client.closeAndFlush({ timeout: 1000 });
  expect(request).not.toHaveBeenCalled();
});

test('fails when the analytics service does not take what has to arrive', async () => {
  // The rejection carries the status text of the response, which is what the test looks for. The
  // later stub replaces this one, and each deliver() builds its own library instance, so the
  // failure doesn't carry over.
  vi.stubGlobal('fetch', async () => new Response('', { status: 401, statusText: 'Unauthorized' }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const event = { anonymousId: 'someone', context: {}, integrations: {}, event: 'feedback', properties: {} };
  await expect(new SegmentAnalytics().deliver('key', event)).rejects.toThrow('Unauthorized');
  vi.stubGlobal('fetch', async () => new Response('{"success":true}'));
  await expect(new SegmentAnalytics().deliver('key', event)).resolves.toBeUndefined();
});
