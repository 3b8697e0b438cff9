/*
 * Renders the relays in a browser and sends them the page's events, to check what a user gets to
 * see: messages with their text unchanged, and tasks whose toasts change with them and go when the
 * setting is turned off. The lists of tasks and toasts belong to the whole page, so both are
 * emptied before each test.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { tasksInfo } from '../tasks/tasksInfo.ts';
import { page } from '../testing/fakePage.ts';
import { sampleTask } from '../testing/sampleTask.ts';
import TaskToastRelay from './TaskToastRelay.svelte';
import { toastList } from './ToastList.ts';
import ToastRelay from './ToastRelay.svelte';

beforeEach(() => {
  tasksInfo.set([]);
  toastList.clear();
});

test('messages show as they were sent, and leave by themselves unless the pointer is over them', async () => {
  const screen = await render(ToastRelay);
  // Taken as HTML, this would lose its tags and no longer be found as it is written.
  const text = `<b>"it's"</b> & more`;
  page.send('toast:handler', { type: 'error', message: text });
  page.send('toast:handler', { type: 'success', message: 'Saved' });
  const error = screen.getByText(text);
  // The pointer stays on this toast while the other one runs out of time.
  await error.hover();
  // There is time to read it.
  await expect.element(screen.getByText('Saved'), { timeout: 30_000 }).not.toBeInTheDocument();
  await expect.element(error).toBeVisible();
  await screen.getByRole('button', { name: 'Close' }).click();
  await expect.element(error).not.toBeInTheDocument();
});

test('tasks show how they end, as long as the setting is on', async () => {
  // Answers for whatever setting is asked, the one for these toasts included.
  page.answer({ getConfigurationValue: async () => true });
  const screen = await render(ToastRelay);
  await render(TaskToastRelay);
  const pull = sampleTask();
  page.send('task-created', pull);
  await expect.element(screen.getByRole('status', { name: 'in-progress' })).toBeVisible();
  // The task has run for less than a minute, so its end changes the toast it has and adds no
  // second one.
  page.send('task-updated', { ...pull, state: 'completed', status: 'failure', error: 'no space left' });
  await expect
    .element(screen.getByTitle('Pulling redis'))
    .toHaveTextContent('Error Pulling redis no space left');

  // The images of a company differ at the end of their names.
  const long = 'Building image registry.internal.example.com/platform/checkout/services/storefront:1';
  page.send('task-created', sampleTask({ id: 'long', name: long }));
  const name = screen.getByText(long);
  await expect.element(name).toBeVisible();
  // A name that is cut off would have more height to scroll than it shows.
  expect(name.element().scrollHeight).toBe(name.element().clientHeight);

  const setting = { key: 'tasks.Toast', scope: 'DEFAULT' } as const;
  // Comes while toasts of tasks are on the screen, which have to go at once and not only stay away
  // in future.
  page.send('onDidChangeConfiguration', { ...setting, value: false });
  await expect.element(screen.getByTitle('Pulling redis')).not.toBeInTheDocument();
  page.send('task-created', sampleTask({ id: 'task-2' }));
  // Sent after the task: when this message shows, the task has had its turn too, and the absence
  // of its toast means something.
  page.send('toast:handler', { type: 'success', message: 'Saved' });
  await expect.element(screen.getByText('Saved')).toBeVisible();
  expect(screen.getByTitle('Pulling redis').elements()).toHaveLength(0);
});
