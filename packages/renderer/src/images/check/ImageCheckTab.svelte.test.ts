/*
 * Tests the tab with checkers whose answers are settled by hand. `show` sets the providers,
 * renders the tab and waits until they have been asked in order; a test then resolves or rejects
 * the promises in `asked` in the order it needs. Tokens are numbered from 1 in each test, so the
 * calls of `cancelToken` tell which run was stopped.
 */
import '../../testing/fakePage.ts';
import type { ImageCheck, ImageChecks } from '@velkor-desktop/core-api/image-checks';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import ImageCheckTab from './ImageCheckTab.svelte';
import { imageCheckerProviders } from './imageCheckerProviders.ts';

const failed = (name: string, severity?: ImageCheck['severity']): ImageCheck => ({
  name,
  status: 'failed',
  severity,
});

/** The checkers that are asked, by their ids. */
let asked: Map<string, PromiseWithResolvers<ImageChecks | undefined>>;

async function show(...ids: string[]) {
  imageCheckerProviders.set(ids.map(id => ({ id, label: `Checker ${id}` })));
  const screen = await render(ImageCheckTab, { engineId: 'docker.a', imageId: '123' });
  await expect.poll(() => [...asked.keys()]).toEqual(ids);
  // Reads the cards anew at each call, in the order on the page, so that it can be polled.
  const names = () =>
    [...document.querySelectorAll('section:last-child > ul > li')].map(card =>
      card.getAttribute('aria-label'),
    );
  return { screen, names, status: screen.getByLabelText('Analysis Status') };
}

beforeEach(() => {
  asked = new Map();
  let tokens = 0;
  page.answer({
    getCancellableTokenSource: async () => ++tokens,
    cancelToken: async () => {},
    telemetryTrack: async () => {},
    imageCheck: id => {
      const answer = Promise.withResolvers<ImageChecks | undefined>();
      asked.set(id, answer);
      return answer.promise;
    },
  });
});

test('the worst comes first, whoever answers first; what is left out isn’t counted', async () => {
  const { screen, names, status } = await show('b', 'a', 'c');
  asked.get('b')?.resolve({
    checks: [
      { name: 'fine', status: 'success', severity: 'critical' },
      failed('b low', 'low'),
      failed('b none'),
    ],
  });
  // Waiting here makes sure that `b` is shown before `a` has answered.
  await expect.poll(names).toHaveLength(3);
  await expect.element(status).toHaveTextContent('Image analysis in progress...');
  asked.get('a')?.resolve({ checks: [failed('a low', 'low'), failed('a high', 'high')] });
  asked.get('c')?.reject(new Error('no database'));
  await expect.element(status).toHaveTextContent('Image analysis complete');
  await expect.element(screen.getByLabelText('Provider Error')).toHaveTextContent('no database');
  // Of an error, telemetry keeps the kind alone, which it can't of a text.
  expect(window.telemetryTrack).toHaveBeenCalledWith('imageCheck', {
    provider: 'Checker c',
    error: expect.any(Error),
  });
  // `a low` comes before `b low` although `b` answered first. A failed check without a severity
  // follows the low ones, and `fine` is last although it is marked critical, because it passed.
  expect(names()).toEqual(['a high', 'a low', 'b low', 'b none', 'fine']);

  // Takes out `a low` and `b low`, the two that the button counts.
  await screen.getByRole('button', { name: 'Low (2)' }).click();
  expect(names()).toEqual(['a high', 'b none', 'fine']);
  // Without `b`, `b none` and `fine` go as well; the low ones stay left out, so `a high` remains.
  await screen.getByRole('listitem', { name: 'Checker b' }).getByRole('checkbox').click({ force: true });
  expect(names()).toEqual(['a high']);
  // The one check that passed was from `b`, so the count falls to 0.
  await expect.element(screen.getByRole('button', { name: 'Passed (0)' })).toBeDisabled();
});

test('a cancelled analysis stays so when its checkers stop', async () => {
  const { screen, status } = await show('a');
  await screen.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(status).toHaveTextContent('Image analysis canceled');
  // The rejection comes after the cancel and must not turn the checker into a failed one.
  asked.get('a')?.reject(new Error('stopped'));
  await expect.element(screen.getByRole('button', { name: 'Cancel' })).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Provider Canceled')).toBeVisible();
  expect(window.cancelToken).toHaveBeenCalledExactlyOnceWith(1);
});

test('new checkers begin anew, and what ran before ends', async () => {
  const { screen, names } = await show('a');
  const before = asked.get('a');
  imageCheckerProviders.set([{ id: 'd', label: 'Checker d' }]);
  await expect.poll(() => vi.mocked(window.cancelToken).mock.calls).toEqual([[1]]);
  // An answer to the run that was replaced: `late` must not turn up among the names below.
  before?.resolve({ checks: [failed('late')] });
  await expect.poll(() => asked.has('d')).toBe(true);
  asked.get('d')?.resolve({ checks: [failed('new')] });
  await expect.poll(names).toEqual(['new']);

  // Who leaves at once leaves nothing running either.
  imageCheckerProviders.set([{ id: 'e', label: 'Checker e' }]);
  await screen.unmount();
  // Token 2 belonged to the run of `d`, which had already ended, so nothing cancels it. The call
  // for 3 is polled for, as it may come after the unmount.
  await expect.poll(() => vi.mocked(window.cancelToken).mock.calls).toEqual([[1], [3]]);
});
