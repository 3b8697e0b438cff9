/*
 * Sends task events through the fake page and reads what the stores of `tasksInfo.ts` make of
 * them, from the full list to the filtered one. That module registers its listeners while it is
 * imported, so the fake page has to be imported before it. The stores are shared by the tests and
 * emptied before each.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { sampleTask } from '../testing/sampleTask.ts';
import { filtered, taskSearchPattern, tasksInfo } from './tasksInfo.ts';

const found = (): string =>
  get(filtered)
    .map(({ name }) => name)
    .join(', ');

beforeEach(() => {
  tasksInfo.set([]);
  taskSearchPattern.set('');
});

test('follows the tasks, also one whose beginning it has missed', () => {
  page.send('task-created', sampleTask({ id: 'task-1', name: 'pull' }));
  page.send('task-updated', sampleTask({ id: 'task-2', name: 'build' }));
  // A changed task moves to the end, behind the one that was added by its update.
  page.send('task-updated', sampleTask({ id: 'task-1', name: 'pull: half' }));
  // Removing an unknown id changes nothing.
  page.send('task-removed', sampleTask({ id: 'task-3' }));
  expect(found()).toBe('build, pull: half');
  page.send('task-removed', sampleTask({ id: 'task-2' }));
  expect(found()).toBe('pull: half');
});

test('draws a task that reports all the time only now and then, and how it is at last', async () => {
  const drawn = vi.fn();
  const stop = filtered.subscribe(drawn);
  for (let step = 0; step <= 100; step++) page.send('task-updated', sampleTask({ name: `Step ${step}` }));
  await expect.poll(() => drawn.mock.lastCall?.[0]).toMatchObject([{ name: 'Step 100' }]);
  // Counts the call that `subscribe` makes at once, against 101 updates.
  expect(drawn.mock.calls.length).toBeLessThan(5);
  stop();
});

test('a page that was loaded again has the tasks from before', async () => {
  page.answer({ listTasks: async () => [sampleTask({ name: 'build' })] });
  window.dispatchEvent(new Event('system-ready'));
  await expect.poll(found).toBe('build');
});

// Only a failure with a body that isn't empty gets an error.
test.each([
  ['failure', 'the disk is full', 'the disk is full'],
  ['failure', '', undefined],
  ['success', 'all is well', undefined],
] as const)('the error of a notification of %s that says "%s" is %s', (status, body, error) => {
  const notification = { ...sampleTask({ status }), state: 'completed', status, body } as const;
  page.send('task-created', notification);
  expect(get(tasksInfo)[0]?.error).toBe(error);
});

// Case doesn't matter, the first status wins, and an unknown one is ignored. No name holds
// "completed", so other fields are searched too.
test.each([
  ['', 'Pull, Push, Build'],
  ['PU', 'Pull, Push'],
  ['pu is:failure', 'Push'],
  ['is:success is:failure', 'Pull'],
  ['is:unknown', 'Pull, Push, Build'],
  ['completed', 'Pull, Push'],
])('"%s" finds %s', (pattern, names) => {
  tasksInfo.set([
    sampleTask({ id: 'task-1', name: 'Pull', status: 'success' }),
    sampleTask({ id: 'task-2', name: 'Push', status: 'failure' }),
    sampleTask({ id: 'task-3', name: 'Build' }),
  ]);
  taskSearchPattern.set(pattern);
  expect(found()).toBe(names);
});
