/*
 * Renders Markdown in a browser and checks what gets into the page: which text stays as it is
 * written, which directives become buttons, links and warnings, and which elements and attributes
 * are taken out. Commands and message boxes are answered through `page.answer`, so a test decides
 * when and how a command ends. With `isUntrusted`, directives and `data-command` run nothing
 * either.
 */
import '../testing/fakePage.ts';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import MarkdownViewer from './MarkdownViewer.svelte';

beforeEach(() => {
  // The protocol by which the viewer tells links to the app's own pages from others.
  page.answer({ getUrlProtocol: async () => 'velkor-desktop' });
});

// Colons are common in image names and addresses, so what is no complete directive has to stay
// text. That includes a button whose `args` are no JSON, and whatever went through
// `escapeMarkdown`.
test.each([
  ['delete **nginx:latest** and localhost:5000/app:v1?', 'delete nginx:latest and localhost:5000/app:v1?'],
  ['a:b[*c*]{d="e"} ::button[f]{command=g} app:link', 'a:b[*c*]{d="e"} ::button[f]{command=g} app:link'],
  ['the image <none> of <your-name>', 'the image <none> of <your-name>'],
  ['`<b>` <b>bold</b> &lt;i&gt;', '<b> bold <i>'],
  [':button[fa-cube]{command=a args="{"}', ':button[fa-cube]{command=a args="{"}'],
  [':image[nothing] :warnings[{]', ':image[nothing] :warnings[{]'],
  [
    escapeMarkdown(':button[Go]{command=rm} x:link{href=y} <img src=x> C:\\a'),
    ':button[Go]{command=rm} x:link{href=y} <img src=x> C:\\a',
  ],
])('%s reads %s', async (markdown, text) => {
  const screen = await render(MarkdownViewer, { markdown });
  const content = screen.getByLabelText('markdown-content');
  await expect.element(content).toHaveTextContent(text);
  expect(content.element().querySelector('button, img')).toBeNull();
});

test('keeps what could run scripts out, and leads to pages, sections and the web', async () => {
  // The heading has two spaces between its first words, and each becomes a hyphen: `#set--up-now`.
  const markdown = `# Set  up now
[page](velkor-desktop://extensions) [up](#set--up-now) [web](https://example.com) [script](javascript:alert(1))
[mail](mailto:a@b.c) <img src="https://example.com/a.png" alt="a" onerror="alert(1)"><script>alert(1)</script>`;
  const screen = await render(MarkdownViewer, { markdown });
  const target = (name: string) => screen.getByRole('link', { name }).element().getAttribute('href');
  // Polled, since the protocol is answered asynchronously.
  await expect.poll(() => target('page')).toBe('/extensions');
  // Links with a scheme that isn't allowed keep their text but lose their address.
  expect([target('web'), target('script'), target('mail')]).toEqual(['https://example.com', null, null]);
  expect(screen.container.querySelector('script, [onerror]')).toBeNull();

  const heading = screen.getByRole('heading').element();
  // The call is watched rather than the position, which need not change when the heading is in
  // sight already.
  const scrollIntoView = vi.spyOn(heading, 'scrollIntoView');
  screen.getByRole('link', { name: 'up' }).element().focus();
  await userEvent.keyboard('{Enter}');
  expect(scrollIntoView).toHaveBeenCalledOnce();
});

// Browsers skip the space at the start and read `\` like `/`, so the second address has no scheme
// either. Both would take that of the page, and get `https:` instead. Two slashes further inside a
// path mean nothing special.
test.each([
  ['//example.com/a.png', 'https://example.com/a.png'],
  [String.raw` /\example.com/a.png`, 'https://example.com/a.png'],
  ['images//a.png', 'images//a.png'],
])('a picture or link to %s leads to %s, whatever scheme the page has', async (address, target) => {
  // The text of the link looks like such an address, too, but must not be changed.
  const markdown = `<a href="${address}">//example.com</a> <img src="${address}" alt="a">`;
  const screen = await render(MarkdownViewer, { markdown });
  const link = screen.getByRole('link', { name: '//example.com' });
  await expect.element(link).toHaveAttribute('href', target);
  await expect.element(screen.getByRole('img')).toHaveAttribute('src', target);
});

test('no text asks for anything, nor opens above the page', async () => {
  const markdown = `<form action="https://example.com"><label>Password <input type="password"></label></form>
<button popovertarget="a">More</button> <div popover id="a">Secret</div> <dialog open>Sign in</dialog>`;
  const screen = await render(MarkdownViewer, { markdown });
  await expect.element(screen.getByText('Password')).toBeVisible();
  // Only the elements and attributes go; the text in them, such as `Password`, stays.
  expect(screen.container.querySelector('form, input, dialog, [popover], [popovertarget]')).toBeNull();
});

test('shows tables', async () => {
  const screen = await render(MarkdownViewer, { markdown: '| Name | Size |\n|---|--:|\n| `a` | 1 |' });
  await expect.element(screen.getByRole('cell', { name: 'a' })).toBeVisible();
  // The two cells of the header count as well.
  expect(screen.getByRole('cell').all()).toHaveLength(4);
});

test('buttons and links run commands, and the owner hears of those of buttons', async () => {
  let finish: (value: unknown) => void = () => {};
  // Leaves the command running until the test calls `finish`, so that the button can be seen while
  // it is busy.
  page.answer({ executeCommand: () => new Promise(resolve => (finish = resolve)) });
  const callback = vi.fn();
  const screen = await render(MarkdownViewer, {
    markdown: `:button[**Set** up]{command=setUp} :link[Other]{command=other}
:button[fa-thumbs-up]{command=openExternal args='["https://example.com"]'}`,
    inProgressMarkdownCommandExecutionCallback: callback,
  });
  const button = screen.getByRole('button', { name: /Set up$/ });
  // Clicks the bold word inside the button, not the button itself: the command has to be found
  // from there, too.
  await screen.getByText('Set', { exact: true }).click();
  await expect.element(button).toBeDisabled();
  await expect.element(button.getByRole('status')).toBeVisible();
  finish(7);
  await expect.element(button).toBeEnabled();
  // The callback hears of the start and of the end, the latter with what the command answered.
  expect(callback.mock.calls).toEqual([
    ['setUp', 'starting'],
    ['setUp', 'successful', 7],
  ]);

  await screen.getByRole('link', { name: 'Other' }).click();
  // A button with nothing but an icon is named after that icon.
  await screen.getByRole('button', { name: 'fa-thumbs-up' }).click();
  expect(window.executeCommand).toHaveBeenNthCalledWith(2, 'other');
  // `args` is a JSON list, and its entries follow the name of the command as separate arguments.
  expect(window.executeCommand).toHaveBeenNthCalledWith(3, 'openExternal', 'https://example.com');
});

test.each([
  ['button', 'Set up'],
  ['link', 'Another version'],
] as const)('the user hears why the command of a %s failed', async (role, name) => {
  const showMessageBox = vi.fn(async () => ({}));
  page.answer({ showMessageBox, executeCommand: () => Promise.reject(new Error('no disk')) });
  const screen = await render(MarkdownViewer, { markdown: `:${role}[${name}]{command=setUp}` });
  await screen.getByRole(role, { name }).click();
  // The title has the text that the user clicked, not the name of the command.
  await expect
    .poll(() => showMessageBox.mock.lastCall)
    .toMatchObject([{ title: `${name} failed`, message: 'no disk' }]);
});

test('a text from outside runs no commands', async () => {
  const screen = await render(MarkdownViewer, {
    markdown:
      ':button[One]{command=a} :link[Two]{command=b} <button data-command="c">Three</button> [Four](https://example.com)',
    isUntrusted: true,
  });
  await expect.element(screen.getByText('One Two Three Four')).toBeVisible();
  expect(screen.getByRole('button').all()).toEqual([]);
  // The one link left is `Four`, which leads to the web. The others are plain text now.
  expect(screen.getByRole('link').all()).toHaveLength(1);
});

test('a text from outside covers and changes nothing around it', async () => {
  // Three ways to reach beyond the text: a style sheet for the whole page, a style on an element,
  // and a class that the app's own styles may know.
  const markdown = `<style>body { display: none }</style>

<p style="position: fixed; inset: 0">One</p>

<p class="fixed" align="center">Two</p>`;
  const screen = await render(MarkdownViewer, { markdown, isUntrusted: true });
  for (const text of ['One', 'Two']) {
    await expect.element(screen.getByText(text)).toBeVisible();
    // `static` is the position of a paragraph that neither its style nor its class has moved.
    expect(getComputedStyle(screen.getByText(text).element()).position).toBe('static');
  }
});

test('what a check found can be mended, and says why that failed', async () => {
  // The quotes, the backslash and the tag have to survive the way through JSON and Markdown. The
  // entry is used twice below, to show that opening one leaves the other closed.
  const entry = {
    state: 'warning',
    description: 'The machine has <b>little</b> "memory" \\ disk',
    docDescription: 'Read:',
    docLinks: [{ url: 'https://example.com', title: 'Requirements' }],
    command: { id: 'fix', title: 'Fix it' },
  };
  const screen = await render(MarkdownViewer, { markdown: `:warnings[${JSON.stringify([entry, entry])}]` });
  await expect.element(screen.getByText('\u26a0\ufe0f').first()).toBeVisible();
  await expect.element(screen.getByText('The machine has little "memory" \\ disk').first()).toBeVisible();

  const link = screen.getByRole('link', { name: 'Requirements' });
  // The links are added only when the entry is opened.
  expect(link.all()).toEqual([]);
  await screen.getByRole('button', { name: 'More information' }).first().click();
  await expect.element(link).toBeVisible();
  expect(screen.getByRole('button', { name: 'Less information' }).all()).toHaveLength(1);

  // The tag in the message must appear as text in the log, not become an element.
  page.answer({ executeCommand: () => Promise.reject(new Error('no <disk>')) });
  await screen.getByRole('button', { name: 'Fix it' }).first().click();
  await screen.getByRole('button', { name: 'Error Log' }).click();
  await expect.element(screen.getByText('Error: no <disk>')).toBeVisible();

  page.answer({ executeCommand: async () => {} });
  // The failed button carries the failure in its name and can be clicked again. Once the command
  // succeeds, it gets its old name back and the button for the log goes.
  await screen.getByRole('button', { name: 'Fix it failed' }).click();
  await expect.element(screen.getByRole('button', { name: 'Fix it failed' })).not.toBeInTheDocument();
  expect(screen.getByRole('button', { name: 'Error Log' }).all()).toEqual([]);
  // The log may remain in the page, so it is its visibility that counts.
  expect(
    screen
      .getByText('Error: no <disk>')
      .all()
      .filter(log => log.element().checkVisibility()),
  ).toEqual([]);
});
