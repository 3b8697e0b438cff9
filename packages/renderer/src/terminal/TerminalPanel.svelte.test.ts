/*
 * Runs the terminal panel in a browser, with a fake bridge in place of the main process. A test
 * first answers the bridge's functions, because the settings are read while the terminal is
 * created, and then calls show for a panel in an area of 600 by 300 pixels. From there it writes
 * text or escape sequences to the terminal, or presses keys, and looks at xterm's buffer, the
 * page's elements or the calls of the bridge. Writing is asynchronous, so what depends on written
 * text waits for the callback of write or polls. The colours are a store of the whole page, and no
 * test here puts them back.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { openLayer } from '@velkor-desktop/ui';
import type { Terminal } from '@xterm/xterm';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import { colorsInfos } from '../theme/colors.ts';
import TerminalPanel from './TerminalPanel.svelte';

/** A panel in an area of a given size, with the terminal that it creates. */
async function show(properties: { search?: boolean; disableStdIn?: boolean; screenReaderMode?: boolean }) {
  const area = document.createElement('div');
  area.style.cssText = 'width: 600px; height: 300px';
  document.body.append(area);
  // Only the reference is reactive. The accessors among the properties below act as a binding, so
  // what the panel assigns to its terminal lands here.
  let terminal = $state.raw<Terminal>();
  const oninit = vi.fn();
  const screen = await render(TerminalPanel, {
    props: {
      ...properties,
      convertEol: true,
      oninit,
      get terminal() {
        return terminal;
      },
      set terminal(value) {
        terminal = value;
      },
    },
    target: area,
  });
  // createTerminal waits for its settings, so the terminal can come later than the render.
  await expect.poll(() => oninit.mock.calls).toHaveLength(1);
  if (!terminal) throw new Error('The panel did not hand over its terminal');
  return { screen, area, terminal };
}

test('an underscore can be seen in the smallest sizes', async () => {
  for (const fontSize of [9, 10, 11]) {
    page.answer({ getConfigurationValue: async key => (key.endsWith('fontSize') ? fontSize : undefined) });
    const { screen, terminal } = await show({});
    // The carriage return puts each text over the one before. Both have three characters, so
    // nothing of the first remains and the cursor stands in the same column. The write callback
    // only says that the text is parsed; the poll waits until it is in the rows.
    const draw = async (text: string): Promise<string> => {
      await new Promise<void>(resolve => terminal.write(`\r${text}`, resolve));
      await expect.poll(() => terminal.element?.querySelector('.xterm-rows')?.textContent).toContain(text);
      return screen.getByRole('term').screenshot({ save: false });
    };
    // Unsaved screenshots come back as strings, so equal strings would mean that the underscore
    // looks like a space.
    expect(await draw('a_b')).not.toBe(await draw('a b'));
    await screen.unmount();
  }
});

test('takes no steps by the thousand, which could be billions', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  const { terminal } = await show({});
  const steps = [...'STLMbIZ'].map(final => `\x1b[5000${final}`).join('');
  await new Promise<void>(resolve => terminal.write(`ab${steps}c`, resolve));
  expect(terminal.buffer.active.getLine(0)?.translateToString(true)).toBe('abc');
});

test('an emoji has the two columns that programs leave to it', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  const { terminal } = await show({});
  await new Promise<void>(resolve => terminal.write('│🚀│', resolve));
  // One column for each bar and two for the emoji: 1 + 2 + 1 = 4. With a narrow emoji it would be
  // 3.
  expect(terminal.buffer.active.cursorX).toBe(4);
});

test('has the size of the settings and of its area, and the colours of the theme', async () => {
  const settings = new Map([
    ['terminal.integrated.fontSize', 20],
    ['terminal.integrated.scrollback', 5000],
  ]);
  // The line height has no entry, so the answer is undefined and the default of 1 applies.
  page.answer({ getConfigurationValue: async key => settings.get(key) });
  const { area, terminal } = await show({});
  expect(terminal.options).toMatchObject({ fontSize: 20, lineHeight: 1, scrollback: 5000 });
  const { cols, rows } = terminal;
  // Half the width gives about half the columns; 0.6 leaves room for rounding to whole ones.
  // Listeners run within dispatchEvent, so the new size can be read at once.
  area.style.width = '300px';
  window.dispatchEvent(new Event('resize'));
  expect(terminal.cols).toBeLessThan(cols * 0.6);
  expect(terminal.rows).toBe(rows);
  area.style.width = '600px';
  // No resize event is sent this time. Only the ResizeObserver can notice the change, and it
  // reports later, hence the poll.
  await expect.poll(() => terminal.cols).toBe(cols);

  // Hidden, it keeps its lines as they are.
  area.style.display = 'none';
  // An element that isn't displayed has a client width of 0, and fit then leaves the terminal
  // alone.
  window.dispatchEvent(new Event('resize'));
  expect(terminal.rows).toBe(rows);

  colorsInfos.set([
    { id: 'terminal-ansiBrightRed', cssVar: '', value: '#ff0000' },
    { id: 'terminal-background', cssVar: '', value: '#123456' },
  ]);
  // The open terminal has to follow the store. "terminal-ansiBrightRed" loses both prefixes and
  // gets a small first letter: "brightRed".
  await expect.poll(() => terminal.options.theme).toEqual({ brightRed: '#ff0000', background: '#123456' });
});

test('text with exchanged colours has those of the theme', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  colorsInfos.set([
    { id: 'terminal-foreground', cssVar: '', value: '#eeeeee' },
    { id: 'terminal-background', cssVar: '', value: '#112233' },
  ]);
  document.documentElement.style.setProperty('--kx-terminal-background', '#112233');
  const { screen, terminal } = await show({});
  // Code 7 exchanges foreground and background until the reset after the word, so the letters take
  // #112233 and the ground #eeeeee.
  terminal.write('\x1b[7mstatus\x1b[m');
  const text = screen.getByText('status');
  await expect.element(text).toHaveStyle({ color: '#112233', backgroundColor: '#eeeeee' });
});

test.each([true, false])(
  'a screen reader finds each line once, with its mode: %j',
  async screenReaderMode => {
    page.answer({ getConfigurationValue: async () => undefined });
    const { area, terminal } = await show({ screenReaderMode });
    terminal.write('listening\n');
    // The painted rows and the list items that xterm adds for screen readers can hold the same
    // line. Exactly one of them may be outside of an aria-hidden element: the row without the
    // mode, the list item with it.
    const readable = (): number =>
      [...area.querySelectorAll('.xterm-rows > *, [role=listitem]')].filter(
        line => line.textContent.includes('listening') && !line.closest('[aria-hidden=true]'),
      ).length;
    await expect.poll(readable).toBe(1);
  },
);

test.each(['Control', 'Meta'])(
  'finds text in both directions, also by %s+F from anywhere but a dialog',
  async key => {
    page.answer({ getConfigurationValue: async () => undefined });
    const { screen, terminal } = await show({ search: true });
    await new Promise<void>(resolve => terminal.write('error 1\nfine\nerror 2\n', resolve));
    // While a dialog is open, the chord must not move the focus to the search behind it.
    const dialog = openLayer({ isDialog: true });
    await userEvent.keyboard(`{${key}>}f{/${key}}`);
    await expect.element(screen.getByLabelText('Find')).not.toHaveFocus();
    dialog.close();
    // The modifier is released before the letter. The "f" must not end up in the field either:
    // "ferror" would find nothing below.
    await userEvent.keyboard(`{${key}>}{f>}{/${key}}{/f}`);
    await expect.element(screen.getByLabelText('Find')).toHaveFocus();
    await userEvent.keyboard('error');
    // A match is selected, so the selection's row tells which one was found: "error 1" is in row 0
    // and "error 2" in row 2.
    const row = (): number | undefined => terminal.getSelectionPosition()?.start.y;
    await expect.poll(row).toBe(0);
    await screen.getByLabelText('Next Match').click();
    await expect.poll(row).toBe(2);
    await screen.getByLabelText('Previous Match').click();
    await expect.poll(row).toBe(0);
    await screen.getByLabelText('Find').fill('errors');
    await expect.element(screen.getByText('Nothing found')).toBeVisible();
    await screen.getByLabelText('Find').fill('error');
    await expect.element(screen.getByText('Nothing found')).not.toBeInTheDocument();
  },
);

test('no other line is marked once the one that was found has dropped out of a long log', async () => {
  page.answer({ getConfigurationValue: async key => (key.endsWith('scrollback') ? 100 : undefined) });
  const { screen, terminal } = await show({ search: true });
  const write = (text: string) => new Promise<void>(resolve => terminal.write(text, resolve));
  await write(`${'status=200\n'.repeat(300)}status=500\n`);
  await screen.getByLabelText('Find').fill('status=500');
  // 50 lines after the match are fewer than the 100 of the scrollback, so it is still in the
  // buffer.
  await write('status=200\n'.repeat(50));
  expect(terminal.getSelection()).toBe('status=500');
  // The log goes on, and leaves it in sight until it is no longer looked for.
  const { active } = terminal.buffer;
  expect(terminal.getSelectionPosition()?.start.y).toBeGreaterThan(active.viewportY);
  await screen.getByLabelText('Find').fill('');
  await expect.poll(() => active.viewportY).toBe(active.baseY);
  await screen.getByLabelText('Find').fill('status=500');
  // Now 150 lines follow the match, more than the scrollback of 100 and the rows of this small
  // area hold together, so its line is gone.
  await write('status=200\n'.repeat(100));
  expect(terminal.getSelection()).toBe('');
  // What is found next is among the lines that the user sees, not among those that drop out.
  terminal.scrollToBottom();
  const { viewportY } = terminal.buffer.active;
  await screen.getByLabelText('Find').fill('status=200');
  // Every line matches here, so the row shows where the search begins: at the top of what is in
  // sight, not at row 0 of the buffer.
  expect(terminal.getSelectionPosition()?.start.y).toBe(viewportY);
});

test('where nothing can be typed, the keyboard finds the lines and scrolls them', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  const { screen, terminal } = await show({});
  await new Promise<void>(resolve => terminal.write('line\n'.repeat(200), resolve));
  const { active } = terminal.buffer;
  // The first visible row when scrolled to the end: 200 lines and the cursor's empty one, less the
  // rows of the screen.
  const end = active.baseY;
  await userEvent.keyboard('{Tab}');
  await expect.element(screen.getByRole('region', { name: 'Terminal' })).toHaveFocus();
  // Each key starts from where the last one led. A page is one line less than the screen: with 25
  // rows, end is 176, ArrowUp leads to 175 and PageUp 24 lines further to 151, which is end - 25.
  for (const [key, row] of [
    ['{ArrowUp}', end - 1],
    ['{PageUp}', end - terminal.rows],
    ['{Home}', 0],
    ['{ArrowDown}', 1],
    ['{End}', end],
  ] as const) {
    await userEvent.keyboard(key);
    await expect.poll(() => active.viewportY).toBe(row);
  }
});

test('a program gets the keys, but one chord leads out of the terminal and past it', async () => {
  page.answer({ getConfigurationValue: async () => undefined, clipboardWriteText: async () => {} });
  const { screen, area, terminal } = await show({ disableStdIn: false });
  // Something behind the terminal for Tab to reach.
  const next = document.createElement('button');
  area.append(next);
  const typed: string[] = [];
  terminal.onData(data => typed.push(data));
  const input = screen.getByRole('textbox', { name: 'Terminal input' });
  await expect.element(input).toHaveFocus();
  await expect.element(input).toHaveAccessibleDescription('Ctrl+Shift+Tab leaves the terminal.');
  await userEvent.keyboard('{Tab}');
  expect(typed).toEqual(['\t']);
  // The chord with which terminals copy is the page's, too.
  await new Promise<void>(resolve => terminal.write('token', resolve));
  // The terminal doesn't echo the typed tab, so "token" begins in column 0.
  terminal.select(0, 0, 5);
  await userEvent.keyboard('{Control>}{Shift>}C{/Shift}{/Control}');
  expect(vi.mocked(window.clipboardWriteText).mock.calls).toEqual([['token']]);
  await userEvent.keyboard('{Control>}{Shift>}{Tab}{/Shift}{/Control}');
  await expect.element(input).not.toHaveFocus();
  // The chord has put the focus on the frame and taken the input out of the tab order; otherwise
  // this Tab would lead straight back into it. Leaving the frame puts the input back, so that
  // Shift+Tab finds it again.
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => document.activeElement).toBe(next);
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(input).toHaveFocus();
  // Still just the first Tab: neither chord, nor the keys pressed outside, reached the program.
  expect(typed).toEqual(['\t']);
});

test('links open in the browser, those in the text and those that a program names', async () => {
  page.answer({ getConfigurationValue: async () => undefined, openExternal: async () => {} });
  const { area, terminal } = await show({});
  // An OSC 8 sequence gives the word "manual" an address, and the same sequence with no address
  // ends the link.
  const named = '\x1b]8;;https://example.com/named\x1b\\manual\x1b]8;;\x1b\\';
  await new Promise<void>(resolve => terminal.write(`https://example.com/plain\n${named}\n`, resolve));
  const lines = area.querySelector('.xterm-screen');
  if (!lines) throw new Error('There are no lines');
  const height = lines.clientHeight / terminal.rows;
  // Clicks the middle of rows 0 and 1, far enough left to hit even the short word.
  for (const row of [0, 1]) await userEvent.click(lines, { position: { x: 20, y: height * (row + 0.5) } });
  expect(vi.mocked(window.openExternal).mock.calls).toEqual([
    ['https://example.com/plain'],
    ['https://example.com/named'],
  ]);
});
