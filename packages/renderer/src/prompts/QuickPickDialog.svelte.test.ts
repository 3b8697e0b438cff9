import '../testing/fakePage.ts';
import { QuickPickItemKind } from '@velkor-desktop/core-api';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import QuickPickDialog from './QuickPickDialog.svelte';

const pick = {
  id: 3,
  title: 'Choose',
  items: ['alpha', { label: 'Beta', detail: 'b' }, 'gamma'],
  onSelectCallback: false,
};

beforeEach(() => {
  page.answer({
    sendShowInputBoxValue: async () => {},
    sendShowQuickPickValues: async () => {},
    sendShowQuickPickOnSelect: async () => {},
    getUrlProtocol: async () => '',
  });
});

test('the keys choose among what the filter leaves, and press nothing behind the dialog', async () => {
  const opener = document.createElement('button');
  document.body.append(opener);
  const press = vi.fn();
  opener.addEventListener('click', press);
  opener.focus();

  const screen = await render(QuickPickDialog);
  page.send('showQuickPick:add', { ...pick, onSelectCallback: true });
  const field = screen.getByRole('textbox', { name: 'Choose' });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}{ArrowDown}A{ArrowDown}');
  await field.fill('BE');
  expect(screen.getByRole('option').all()).toHaveLength(1);
  await userEvent.keyboard('{Enter}');

  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  expect(window.sendShowQuickPickValues).toHaveBeenCalledExactlyOnceWith(3, [1]);
  expect(vi.mocked(window.sendShowQuickPickOnSelect).mock.calls.map(([, position]) => position)).toEqual([
    0, 2, 0, 0, 1, 1,
  ]);
  expect(opener).toHaveFocus();
  expect(press).not.toHaveBeenCalled();
  opener.remove();
});

test('Enter ends a pick also where the filter leaves nothing', async () => {
  const screen = await render(QuickPickDialog);
  page.send('showQuickPick:add', pick);
  const field = screen.getByRole('textbox', { name: 'Choose' });
  await field.fill('gamna');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).not.toBeInTheDocument();
  expect(window.sendShowQuickPickValues).toHaveBeenCalledExactlyOnceWith(3, []);
});

test('check marks outlive the filter', async () => {
  const screen = await render(QuickPickDialog);
  page.send('showQuickPick:add', { ...pick, canPickMany: true });
  const field = screen.getByRole('textbox');
  await field.fill('gam');
  await userEvent.keyboard(' ');
  await expect.element(field).toHaveValue('gam');
  await field.fill('');
  await screen.getByRole('option', { name: /alpha/ }).click();
  await expect
    .element(screen.getByRole('option', { name: /gamma/ }))
    .toHaveAttribute('aria-selected', 'true');
  await screen.getByRole('button', { name: 'OK' }).click();
  expect(window.sendShowQuickPickValues).toHaveBeenCalledExactlyOnceWith(3, [0, 2]);
});

test('an input box takes only what is valid, whenever the answers come', async () => {
  const answers = new Map<string, (message: string) => void>();
  page.answer({
    sendShowInputBoxValidate: (_id, text) => new Promise(resolve => answers.set(text, resolve)),
  });
  const screen = await render(QuickPickDialog);
  page.send('showInputBox:add', {
    id: 4,
    prompt: 'Name',
    value: 'web',
    valueSelection: [0, 2],
    validate: true,
  });
  const field = screen.getByRole('textbox', { name: 'Name' });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('x');
  await expect.element(field).toHaveValue('xb');
  await userEvent.keyboard('{Enter}');
  answers.get('xb')?.('too short');
  await expect.element(screen.getByText('too short')).toBeVisible();
  await userEvent.keyboard('{Enter}{Escape}');
  expect(window.sendShowInputBoxValue).not.toHaveBeenCalled();

  await field.fill('x');
  await field.fill('long enough');
  answers.get('long enough')?.('');
  answers.get('x')?.('too short');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).not.toBeInTheDocument();
  expect(window.sendShowInputBoxValue).toHaveBeenCalledExactlyOnceWith(4, 'long enough');
});

test('a text is asked for over an open list, which then goes on', async () => {
  const screen = await render(QuickPickDialog);
  page.send('showQuickPick:add', pick);
  const list = screen.getByRole('textbox', { name: 'Choose' });
  await expect.element(list).toHaveFocus();
  page.send('showInputBox:add', { id: 5, title: 'Name', value: 'old', validate: false });
  await expect.element(screen.getByRole('textbox', { name: 'Name' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(list).toHaveFocus();
  expect(window.sendShowInputBoxValue).toHaveBeenCalledExactlyOnceWith(5, 'old');
  expect(window.sendShowQuickPickValues).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(window.sendShowQuickPickValues).toHaveBeenCalledExactlyOnceWith(3, [0]);
});

test.each([
  ['showInputBox:add', 'showQuickPick:add'],
  ['showQuickPick:add', 'showInputBox:add'],
] as const)('of two questions at once, the upper one has the keys, and then the other', async (...events) => {
  const screen = await render(QuickPickDialog);
  for (const event of events) {
    if (event === 'showInputBox:add') page.send(event, { id: 5, title: 'Name', validate: false });
    else page.send(event, pick);
  }
  const fields = events.map(event =>
    screen.getByRole('textbox', { name: event === 'showInputBox:add' ? 'Name' : 'Choose' }),
  );
  for (const field of fields.reverse()) {
    await expect.element(field).toHaveFocus();
    await userEvent.keyboard('{Escape}');
  }
});

test('a list starts with what is picked, and its separators are no choice', async () => {
  const screen = await render(QuickPickDialog);
  const items = [
    { label: 'Local', kind: QuickPickItemKind.Separator },
    { label: 'kind' },
    { label: 'Remote', kind: QuickPickItemKind.Separator },
    { label: 'production' },
    { label: 'staging', picked: true },
  ];
  page.send('showQuickPick:add', { ...pick, items });
  const field = screen.getByRole('textbox');
  await expect.element(screen.getByText('Remote')).toBeVisible();
  expect(screen.getByRole('option').all()).toHaveLength(3);
  await field.fill('o');
  await expect.element(screen.getByText('Local')).not.toBeInTheDocument();
  await field.fill('');
  await userEvent.keyboard('{Enter}');
  expect(window.sendShowQuickPickValues).toHaveBeenLastCalledWith(3, [4]);

  page.send('showQuickPick:add', { ...pick, items, canPickMany: true });
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard(' {Enter}');
  expect(window.sendShowQuickPickValues).toHaveBeenLastCalledWith(3, [1, 4]);
});

test('a question goes when who asked withdraws it', async () => {
  const screen = await render(QuickPickDialog);
  page.send('showInputBox:add', { id: 6, title: 'First', validate: false });
  page.send('showQuickPick:add', { ...pick, id: 7 });
  page.send('showInputBox:cancel', 6);
  await expect.element(screen.getByRole('dialog', { name: 'Choose' })).toBeVisible();
  page.send('showQuickPick:cancel', 7);
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});
