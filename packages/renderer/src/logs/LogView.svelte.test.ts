import '../testing/fakePage.ts';
import '../page.css';
import type { TextStreamCallback } from '@velkor-desktop/core-api/bridge/textStream';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import type { LogSource } from './LogSource.ts';
import LogView from './LogView.svelte';

beforeEach(() => page.answer({ getConfigurationValue: async () => undefined }));

/** A log that the test writes. */
function createLog(name: string) {
  const opened: TextStreamCallback[] = [];
  const end = vi.fn();
  const source: LogSource = {
    name,
    open: callback => {
      opened.push(callback);
      return end;
    },
  };
  return { source, opened, end, write: (text: string) => opened.at(-1)?.('data', text) };
}

test('lines of several logs stand below each other under the names of their logs', async () => {
  const [web, db] = [createLog('web'), createLog('db-main')];
  const sources = [web.source, db.source];
  const properties = { id: 'shop', status: 'RUNNING', sources, message: 'Log output of shop' };
  const screen = await render(LogView, { props: properties });
  const lines = (): (string | null)[] =>
    [...screen.container.querySelectorAll('.xterm-rows > div')]
      .map(({ textContent }) => textContent.trim())
      .filter(line => line !== '');
  await expect.element(screen.getByText('Log output of shop')).toBeVisible();
  await expect.poll(() => db.opened).toHaveLength(1);
  web.write('GET /');
  db.write('ready\nslow ');
  web.write('index\n');
  db.write('query\n');
  await expect.poll(lines).toEqual(['db-main  | ready', 'web      | GET /index', 'db-main  | slow query']);

  // What has stopped keeps its lines; what starts begins anew, with the colours that it had.
  await screen.rerender({ status: 'EXITED' });
  expect(web.end).not.toHaveBeenCalled();
  await screen.rerender({ status: 'RUNNING', sources: [db.source] });
  await expect.poll(() => db.opened).toHaveLength(2);
  expect(web.end).toHaveBeenCalledOnce();
  web.opened[0]?.('data', 'late\n');
  db.write('again\n');
  await expect.poll(lines).toEqual(['db-main  | again']);
  const prefix = screen.getByText('db-main').element();
  expect(prefix.className).toContain('xterm-fg-3');

  // Of a group that is gone nothing stays, with the same status neither.
  await screen.rerender({ sources: [] });
  await expect.element(screen.getByText('Log output of shop')).toBeVisible();
  await screen.unmount();
  expect(db.end).toHaveBeenCalledTimes(2);
});

test('a log that has ended is opened again once what writes it runs again', async () => {
  const [web, db] = [createLog('web'), createLog('db')];
  const list = (isRunning: boolean): LogSource[] => [{ ...web.source, isRunning }, db.source];
  const screen = await render(LogView, {
    props: { id: 'shop', status: 'STOPPED', sources: list(true), message: 'Log output of shop' },
  });
  await expect.poll(() => web.opened).toHaveLength(1);
  web.opened[0]?.('end', '');
  await screen.rerender({ sources: list(false) });
  expect(web.opened).toHaveLength(1);
  await screen.rerender({ sources: list(true) });
  await expect.poll(() => web.opened).toHaveLength(2);
  await screen.rerender({ sources: list(true) });
  expect(web.opened).toHaveLength(2);
});
