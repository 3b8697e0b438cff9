/*
 * Uses the editor panel in a browser as a user does, with real clicks and keys, and as its owner
 * does, by rendering it again with other content. The two ways meet in the editor's document:
 * typing changes it directly, while new content is compared with it and only the differences are
 * written. Each test first answers getConfigurationValue, from which the panel has its font size.
 */
import '../testing/fakePage.ts';
import { reachesPage } from '@velkor-desktop/ui';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import CodeEditorPanel from './CodeEditorPanel.svelte';

test('tells of every change of its text, by the user and by its owner', async () => {
  page.answer({ getConfigurationValue: async () => 14 });
  const oncontentchange = vi.fn();
  const props = { content: 'a: 1', language: 'yaml', readOnly: false, oncontentchange };
  const screen = await render(CodeEditorPanel, props);
  const editor = screen.getByRole('textbox');
  await expect.element(editor).toHaveTextContent('a: 1');
  await userEvent.type(editor, 'x');
  expect(oncontentchange).toHaveBeenLastCalledWith(expect.stringContaining('x'));
  // The document holds the typed "x" by now, which the props never did. The new content has to
  // replace what is really there, and that change is reported like typing.
  await screen.rerender({ ...props, content: 'b: 2' });
  expect(oncontentchange).toHaveBeenLastCalledWith('b: 2');
  await expect.element(editor).toHaveTextContent('b: 2');
  expect(getComputedStyle(editor.element()).fontSize).toBe('14px');
});

test('in a text that its owner has changed, nothing is undone', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  const props = { content: 'replicas: 5', language: 'yaml', readOnly: false };
  const screen = await render(CodeEditorPanel, props);
  const editor = screen.getByRole('textbox');
  await editor.click();
  // Goes to the end, takes away the 5 and types 3, which leaves steps that could be undone.
  await userEvent.keyboard('{Control>}{End}{/Control}{Backspace}3');
  await expect.element(editor).toHaveTextContent('replicas: 3');
  await screen.rerender({ ...props, content: 'replicas: 8' });
  await expect.element(editor).toHaveTextContent('replicas: 8');
  // Undoing the typing here would bring back parts of a text that the owner has replaced, so the
  // former steps must be gone.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(editor).toHaveTextContent('replicas: 8');
  // Undoing works again for what is typed afterwards: "80" goes back to "8". This fails if the
  // history is removed and not put back.
  await userEvent.keyboard('{Control>}{End}{/Control}0{Control>}z{/Control}');
  await expect.element(editor).not.toHaveTextContent('80');
});

test('an editor leaves no styles behind', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  const showEditor = async (): Promise<number> => {
    const screen = await render(CodeEditorPanel, { content: 'a: 1' });
    await expect.element(screen.getByRole('textbox')).toHaveTextContent('a: 1');
    await screen.unmount();
    const sheets = [...document.styleSheets, ...document.adoptedStyleSheets];
    // Counts the rules of the whole document after the editor has gone. The first run may add the
    // shared theme, which stays; a second run that adds more would mean styles made per editor.
    return sheets.flatMap(({ cssRules }) => [...cssRules]).length;
  };
  expect(await showEditor()).toBe(await showEditor());
});

test('what is selected stays so while the text changes around it', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  // Only the first and the last line differ between versions. From 1 to 2 the changes are at 0 to
  // 1 and at 12 to 13, so "web" at 2 to 5 isn't touched and stays selected.
  const write = (version: number): string => `${version}\nweb\nphase:${version}`;
  const screen = await render(CodeEditorPanel, { content: write(1) });
  await userEvent.dblClick(screen.getByText('web'));
  await screen.rerender({ content: write(2) });
  await expect.element(screen.getByRole('textbox')).toHaveTextContent('2webphase:2');
  expect(getSelection()?.toString()).toBe('web');
});

test('a text to read takes no typing, and its markup is text', async () => {
  page.answer({ getConfigurationValue: async () => undefined });
  // Without readOnly the panel takes no typing. Were the content parsed as markup, the tag would
  // be missing from the text.
  const screen = await render(CodeEditorPanel, { content: '["<img src=x onerror=alert(1)>"]' });
  const editor = screen.getByRole('textbox');
  await userEvent.type(editor, 'typed');
  await expect.element(editor).toHaveTextContent('["<img src=x onerror=alert(1)>"]');
});

// The first Escape goes to the search and must not reach the page in either case. The second finds
// no search open: an editable text keeps it, so that nothing typed is lost, and a text to read
// lets it through.
test.each([
  [false, [false, false]],
  [true, [false, true]],
])('Escape closes the search, and a page only around a text to read (%s)', async (readOnly, expected) => {
  page.answer({ getConfigurationValue: async () => undefined });
  const reached: boolean[] = [];
  const follow = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') reached.push(reachesPage(event));
  };
  // On the window the event arrives after the editor's own handlers, so it is seen as they have
  // left it.
  window.addEventListener('keydown', follow);
  onTestFinished(() => window.removeEventListener('keydown', follow));
  const screen = await render(CodeEditorPanel, { content: 'a: 1', language: 'yaml', readOnly });
  const text = screen.getByRole('textbox').first();
  await text.click();
  await userEvent.keyboard('{Control>}f{/Control}');
  await expect.element(screen.getByPlaceholder('Find')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  expect(reached).toEqual(expected);
});
