/*
 * Renders the task panel in a real browser and drives it the way the application would:
 * `page.answer` sets what the functions on `window` return, and `page.send` delivers the events
 * that toggle the panel and change the tasks. Tests begin with `open`, which hands out the panel,
 * a lookup of one row and a reading of the row names. What is drawn follows the events with some
 * delay, so tests wait with `expect.element` or `expect.poll` and read directly only where the
 * moment itself matters.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import MessageBoxDialog from '../prompts/MessageBoxDialog.svelte';
import { page } from '../testing/fakePage.ts';
import { sampleTask } from '../testing/sampleTask.ts';
import TaskPanel from './TaskPanel.svelte';
import { tasksInfo } from './tasksInfo.ts';

/** Stands for the status bar, whose button runs the command that toggles the panel. */
function addBell(): HTMLButtonElement {
  const bar = document.createElement('div');
  bar.setAttribute('aria-label', 'Status Bar');
  const bell = document.createElement('button');
  bell.title = 'Tasks';
  bell.textContent = 'Bell';
  bell.addEventListener('click', () => page.send('toggle-task-manager'));
  bar.append(bell);
  // Outside of the panel, so that a click on the bell is also a click beside the panel.
  document.body.prepend(bar);
  return bell;
}

async function open() {
  const screen = await render(TaskPanel);
  page.send('toggle-task-manager');
  const panel = screen.getByRole('dialog', { name: 'Tasks' });
  // Rendering alone shows nothing: the panel comes with the event, and the tests may go on only
  // once it is drawn.
  await expect.element(panel.getByLabelText('search Tasks')).toBeVisible();
  // Without `exact`, a name would also match rows whose longer names contain it.
  const row = (name: string) => panel.getByRole('row', { name, exact: true });
  // Reads the rows as they are at this moment, from top to bottom, without waiting. Rows that have
  // no label are left out.
  const names = () =>
    panel
      .getByRole('row')
      .elements()
      .map(({ ariaLabel }) => ariaLabel)
      .filter(Boolean);
  return { panel, row, names };
}

beforeEach(() => {
  // The store belongs to the module, so tasks of one test would still be there in the next.
  tasksInfo.set([]);
  page.answer({
    getConfigurationValue: async () => true,
    // Presses the first button of whatever is asked, which is the consenting one: "Cancel Task"
    // rather than "Cancel".
    showMessageBox: async ({ buttons }) => ({ response: String(buttons?.[0]) }),
    // Whichever command is run, the answer is the toggle event.
    executeCommand: async () => page.send('toggle-task-manager'),
  });
});

test('opens and closes by its button, Escape and clicks beside it, with what was searched for', async () => {
  const bell = addBell();
  const { panel } = await open();
  // Were the panel to close for the click beside it and then obey the toggle too, it would be open
  // again.
  await userEvent.click(bell);
  await expect.element(panel).not.toBeInTheDocument();

  // The bell is focused first because the focus has to move into the panel and, after Escape,
  // return to where it was.
  bell.focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(panel).toHaveFocus();
  await panel.getByLabelText('search Tasks').fill('web');
  await panel.getByRole('button', { name: 'Failure' }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
  expect(bell).toHaveFocus();

  await userEvent.click(bell);
  // The search has outlasted the closed panel. The status stands before the text, although the
  // text was entered first.
  await expect.element(panel.getByLabelText('search Tasks')).toHaveValue('is:failure web');
  await panel.getByRole('button', { name: 'Clear filter' }).click();
  await expect.element(panel.getByText('No active tasks')).toBeVisible();
  await userEvent.click(document.documentElement, { position: { x: 1, y: 1 } });
  await expect.element(panel).not.toBeInTheDocument();
  // The bar was put into the body by hand and not by `render`, so the test removes it itself.
  bell.parentElement?.remove();
});

test('a question that lies over the panel is answered by the keyboard, which leaves the panel', async () => {
  const box = await render(MessageBoxDialog);
  const { panel } = await open();
  page.answer({ sendShowMessageBoxOnSelect: async () => {} });
  for (const key of ['{Escape}', '{Enter}']) {
    page.send('showMessageBox:open', { id: 1, title: 'Sure?', message: '', buttons: ['Yes', 'Cancel'] });
    const question = box.getByRole('dialog', { name: 'Sure?' });
    // A question that follows another takes no key at once.
    await question.hover();
    await userEvent.keyboard(key);
    await expect.element(question).not.toBeInTheDocument();
    // Each key may reach the question only. Had the panel heard the Escape as well, it would be
    // gone by now.
    await expect.element(panel).toBeVisible();
  }
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
});

test('running tasks keep their places, whichever of them reports progress', async () => {
  const { names } = await open();
  // With one start time for all, age can't order them. Nor would comparing the names as plain text
  // do: descending, that gives 2, 10, 1.
  const started = Date.now();
  const [first, second, third] = ['1', '2', '10'].map(id =>
    sampleTask({ id: `task-${id}`, name: id, started }),
  );
  // Tells TypeScript that the destructured items exist.
  if (!first || !second || !third) throw new Error('There are three');
  for (const task of [first, second, third]) page.send('task-created', task);
  await expect.poll(names).toEqual(['10', '2', '1']);
  page.send('task-updated', { ...third, progress: 50 });
  // An update moves its task to the end of the store, which now holds 2, 10, 1. The rows must not
  // follow that.
  page.send('task-updated', { ...first, progress: 70 });
  // Waits until the last update is drawn. Otherwise the order below could be read from the rows as
  // they were before it.
  await expect.poll(() => document.querySelector('[aria-valuenow="70"]')).not.toBeNull();
  expect(names()).toEqual(['10', '2', '1']);
});

test('a search shows at once what it finds, also while the user points at a task', async () => {
  const { panel, row, names } = await open();
  for (const name of ['db', 'web']) page.send('task-created', sampleTask({ id: name, name }));
  await expect.element(row('web')).toBeVisible();
  // Starts only after the rows are there. From here on nothing that waits for `setTimeout`
  // happens, so the search has to show its result without one.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await row('web').hover();
  await panel.getByLabelText('search Tasks').fill('web');
  expect(names()).toEqual(['web']);
});

test('a task is cancelled once the question is answered, and its action leaves the panel', async () => {
  const cancelToken = vi.fn(async () => {});
  const executeTask = vi.fn(async () => {});
  page.answer({ cancelToken, executeTask });
  const { panel, row } = await open();
  page.send('task-created', sampleTask({ cancellable: true, cancellationTokenSourceId: 7, action: 'View' }));
  await row('Pulling redis').getByRole('button', { name: 'Cancel task' }).click();
  // One call, with the task's token id as its only argument. It comes after the question has been
  // answered, hence the polling.
  await expect.poll(() => cancelToken.mock.calls).toEqual([[7]]);
  expect(vi.mocked(window.showMessageBox).mock.calls[0]?.[0]).toMatchObject({
    title: 'Cancel Task?',
    message: 'Are you sure you want to Cancel task Pulling redis?',
    buttons: ['Cancel Task', 'Cancel'],
  });

  await row('Pulling redis').getByRole('button', { name: 'View action' }).click();
  await expect.element(panel).not.toBeInTheDocument();
  expect(executeTask).toHaveBeenCalledExactlyOnceWith('task-1');
});

test('a notification is no success', async () => {
  const { row } = await open();
  // The status alone would read as a success; the type decides what the row says.
  page.send('task-created', sampleTask({ name: 'Damaged file', status: 'success', type: 'warn' }));
  await expect.element(row('Damaged file').getByRole('status')).toHaveTextContent('warning');
});

test('completed tasks are cleared together, and a failure ends the wait for it', async () => {
  const { panel, row } = await open();
  const done = sampleTask({ id: 'task-2', name: 'done', status: 'success' });
  const failed = sampleTask({ id: 'task-3', name: 'failed', status: 'failure', error: 'no space left' });
  for (const task of [sampleTask(), done, failed]) page.send('task-created', task);
  await expect.element(row('failed').getByText('(no space left)')).toBeVisible();
  // A running task can't be selected, so "Toggle all" takes two of the three.
  await expect.element(row('Pulling redis').getByRole('checkbox')).toBeDisabled();
  await panel.getByTitle('Toggle all').click();
  await expect.element(panel.getByText('On 2 selected tasks.')).toBeVisible();

  // One of the two deletions succeeds and reports the removal by its event, the other is rejected.
  page.answer({
    clearTask: async id => {
      if (id === failed.id) page.send('task-removed', failed);
      else throw new Error(`task with id ${id} does not exist.`);
    },
  });
  await panel.getByRole('button', { name: 'Delete 2 selected tasks' }).click();
  // The task that could not be deleted stays selected, and the button is usable again instead of
  // waiting for it.
  await expect.element(panel.getByRole('button', { name: 'Delete 1 selected task' })).toBeEnabled();
  await expect.element(row('failed')).not.toBeInTheDocument();
  expect(vi.mocked(window.showMessageBox).mock.lastCall?.[0]).toMatchObject({
    title: 'Delete 2 selected tasks Failed',
    message: 'task with id task-2 does not exist.',
  });
});
