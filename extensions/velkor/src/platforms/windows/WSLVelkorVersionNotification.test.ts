/*
 * Drives the WSL notification with scripted versions of the engine and WSL, and reads the titles
 * of the cards on show. One test follows a card through an engine update and a WSL update, the
 * other covers refreshes that overlap or are still waiting at disposal.
 */
import { expect, test, vi } from 'vitest';
import { type EngineAnswers, scriptEngine } from '../../testing/scriptEngine.ts';

const old = 'WSL version: 2.6.1.0';

async function setUp(version: string) {
  const answers: EngineAnswers = {
    'velkor.exe --version': `velkor version ${version}`,
    'wsl --version': old,
  };
  const { api, provider, wslNotification } = await scriptEngine('win32', answers);
  if (!wslNotification) throw new Error('There is no notification on Windows');
  const titles = () => api.notifications.map(({ title }) => title);
  return { answers, provider, notification: wslNotification, titles };
}

test('asks for a newer WSL for as long as the engine needs one', async () => {
  const { answers, provider, notification, titles } = await setUp('5.8.9');
  await notification.init();
  expect(titles()).toEqual([]);
  answers['velkor.exe --version'] = 'velkor version 6.1.4';
  provider.updateVersion('6.1.4');
  await vi.waitFor(() => expect(titles()).toEqual(['WSL update required for Velkor 6.1.4']));
  answers['wsl --version'] = 'WSL version: 2.7.5.0';
  // The event is about the engine's version, so the newer WSL is noticed by asking again.
  await notification.refresh();
  expect(titles()).toEqual([]);
});

test('shows one card, and none after its end', async () => {
  const { notification, titles } = await setUp('6.1.4');
  // The second call replaces the first one's symbol before either has its answer, so just one of
  // them shows a card.
  await Promise.all([notification.refresh(), notification.refresh()]);
  expect(titles()).toHaveLength(1);
  const late = notification.refresh();
  notification.dispose();
  await late;
  expect(titles()).toEqual([]);
});
