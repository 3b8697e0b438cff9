/*
 * Checks Page, FormPage and DetailsPage in the browser: where the breadcrumb and the close button
 * stand, how the owner hears of a close, and how the layout copes with long titles, tall forms and
 * little width. Escape runs through several tests: a plain page reports it at once, while a form
 * with something typed in spends the first press on a warning step. The layout tests size the
 * container after the render and then measure the elements.
 */
import '../theme.css';
import { createRawSnippet } from 'svelte';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { text } from '../testing/text.ts';
import DetailsPage from './DetailsPage.svelte';
import FormPage from './FormPage.svelte';
import Page from './Page.svelte';

// Each row holds a name, the props, the breadcrumb's text or 'none', and the label of the part
// around the close button or 'nowhere'. An absent left part still leaves '> web', but an empty one
// removes the whole breadcrumb and moves the button to the header.
test.each<[string, Record<string, string | boolean>, string, string]>([
  ['a title', {}, 'none', 'Header'],
  ['both parts', { breadcrumbLeftPart: 'Pods', breadcrumbRightPart: 'web' }, 'Pods > web', 'Breadcrumb'],
  ['the page name', { breadcrumbRightPart: 'web' }, '> web', 'Breadcrumb'],
  ['an empty left part', { breadcrumbLeftPart: '', breadcrumbRightPart: 'web' }, 'none', 'Header'],
  ['no close button', { breadcrumbRightPart: 'web', hasClose: false }, '> web', 'nowhere'],
  ['no breadcrumb and no close button', { hasClose: false }, 'none', 'Header'],
])(
  'with %s the breadcrumb and the close button stand where they belong',
  async (_, props, breadcrumb, close) => {
    const screen = await render(Page, { title: 'web', ...props });
    const [row] = screen.getByRole('navigation', { name: 'Breadcrumb' }).elements();
    // Without a breadcrumb `row` is undefined and the text falls back to 'none'. Runs of white
    // space shrink to one blank, so the markup's line breaks don't matter.
    expect(row?.textContent.replaceAll(/\s+/g, ' ').trim() ?? 'none').toBe(breadcrumb);
    const buttons = screen.getByRole('button', { name: 'Close' }).elements();
    // The selector passes over the button's own label and finds the labelled part around it. With
    // no button the list is empty.
    expect(buttons.map(button => button.closest('[aria-label]:not(button)')?.ariaLabel)).toEqual(
      close === 'nowhere' ? [] : [close],
    );
  },
);

test('the back link, the close button and Escape tell the owner, until the page is gone', async () => {
  const onclose = vi.fn();
  const onbreadcrumbClick = vi.fn();
  const screen = await render(Page, { title: 'web', breadcrumbLeftPart: 'Pods', onclose, onbreadcrumbClick });
  await screen.getByLabelText('Back').click();
  expect(onbreadcrumbClick).toHaveBeenCalledOnce();
  await screen.getByRole('button', { name: 'Close' }).click();
  await userEvent.keyboard('{Escape}');
  // One call comes from the button, the other from Escape.
  expect(onclose).toHaveBeenCalledTimes(2);
  await screen.unmount();
  // A key listener that outlived the page would raise the count to 3.
  await userEvent.keyboard('{Escape}');
  expect(onclose).toHaveBeenCalledTimes(2);
});

test('the first Escape in a text field only leaves the field; one that is only read has nothing to lose', async () => {
  const onclose = vi.fn();
  const content = createRawSnippet(() => ({
    render: () =>
      '<div><textarea aria-label="Name"></textarea><textarea aria-label="Log" readonly></textarea></div>',
  }));
  const screen = await render(FormPage, { title: 'Create a volume', content, onclose });
  await screen.getByLabelText('Name').fill('data');
  // The field is left but the page stays; with the focus gone from it, the next press closes.
  await userEvent.keyboard('{Escape}');
  expect(onclose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onclose).toHaveBeenCalledTimes(1);
  // This text area takes the focus too, but being read-only it doesn't hold Escape back: one press
  // brings the count from 1 to 2.
  await screen.getByLabelText('Log').click();
  await userEvent.keyboard('{Escape}');
  expect(onclose).toHaveBeenCalledTimes(2);
});

// 'Advanced' is a button and can take the focus, 'Wizard' is a paragraph and cannot; the typed
// text has to be protected either way.
test.each(['Advanced', 'Wizard'])(
  'one Escape does not close a form that was filled in, with the focus at %s',
  async focused => {
    const onclose = vi.fn();
    const content = createRawSnippet(() => ({
      render: () => '<div><input aria-label="Name"><button>Advanced</button><p>Wizard</p></div>',
    }));
    const screen = await render(FormPage, { title: 'Create a pod', content, onclose });
    // Nothing is typed in yet, so the first press already closes. The callback is a mock that
    // removes nothing, so the same form serves for the steps that follow.
    await userEvent.keyboard('{Escape}');
    expect(onclose).toHaveBeenCalledTimes(1);
    await screen.getByLabelText('Name').fill('web');
    await screen.getByText(focused).click();
    // Held back although the field has lost the focus, because it still contains 'web'; the next
    // press gets through.
    await userEvent.keyboard('{Escape}');
    expect(onclose).toHaveBeenCalledTimes(1);
    await userEvent.keyboard('{Escape}');
    expect(onclose).toHaveBeenCalledTimes(2);

    // What was entered has been used by now.
    await screen.getByLabelText('Name').fill('web');
    await screen.getByText(focused).click();
    // A disabled field no longer holds Escape back, so a single press takes the count from 2 to 3,
    // although the text is still there.
    screen.getByLabelText('Name').element().setAttribute('disabled', '');
    await userEvent.keyboard('{Escape}');
    expect(onclose).toHaveBeenCalledTimes(3);
  },
);

test('without callbacks a page emits events', async () => {
  const events = { close: vi.fn(), breadcrumbClick: vi.fn() };
  // Once `events` is given, the props have to go under a `props` key of their own.
  const screen = await render(Page, { props: { title: 'web', breadcrumbLeftPart: 'Pods' }, events });
  await screen.getByLabelText('Back').click();
  await userEvent.keyboard('{Escape}');
  // Escape counts as a close here as well, without a press on the button.
  expect([events.close.mock.calls.length, events.breadcrumbClick.mock.calls.length]).toEqual([1, 1]);
});

// The two heights lie on either side of the limit: 50 pixels still give no padding, 51 give the
// full 16.
test.each([
  [50, '0px'],
  [51, '16px'],
])('under a detail of %d pixels the tabs have a padding of %s', async (height, padding) => {
  const detail = createRawSnippet(() => ({ render: () => `<div style="height: ${height}px">Running</div>` }));
  const screen = await render(Page, { title: 'web', detail });
  await expect.element(screen.getByRole('region', { name: 'Tabs' })).toHaveStyle({ paddingTop: padding });
});

test('a details page shows all its texts and regions', async () => {
  const screen = await render(DetailsPage, {
    title: 'web',
    titleDetail: '8f3b2c',
    subtitle: 'nginx:latest',
    breadcrumbLeftPart: 'Pods',
    breadcrumbRightPart: 'Details',
    iconSnippet: text('icon'),
    subtitleSnippet: text('links'),
    actionsSnippet: text('actions'),
    detailSnippet: text('state'),
    tabsSnippet: text('tabs'),
    contentSnippet: text('content'),
  });
  await expect.element(screen.getByRole('heading', { level: 1, name: 'web' })).toBeVisible();
  const texts = [
    '8f3b2c',
    'nginx:latest',
    'Pods',
    'Details',
    'icon',
    'links',
    'actions',
    'state',
    'tabs',
    'content',
  ];
  // Exact matches keep a short text such as 'links' from being found within a longer one.
  for (const name of texts) {
    await expect.element(screen.getByText(name, { exact: true })).toBeVisible();
  }
});

test('a long title shows what tells it from others', async () => {
  const title = 'registry.example.com/company/platform/checkout/payment-gateway-backend';
  const screen = await render(Page, { title, titleDetail: 'on office' });
  screen.container.style.width = '240px';
  const heading = screen.getByRole('heading').element();
  // Equal heights mean that no line of the title is cut off below, even at 240 pixels.
  expect(heading.scrollHeight).toBe(heading.clientHeight);
  // The detail must not be squeezed away by the long title next to it.
  expect(screen.getByText('on office').element().clientWidth).toBeGreaterThan(40);
});

test('a form page shows its progress and scrolls a tall form', async () => {
  const content = createRawSnippet(() => ({ render: () => '<div style="height: 2000px">Form</div>' }));
  const screen = await render(FormPage, { title: 'Create a secret', inProgress: true, content });
  screen.container.style.height = '300px';
  await expect.element(screen.getByRole('progressbar')).toBeInTheDocument();
  // The element around the form is the one that scrolls: its content stays 2000 pixels high while
  // it shows fewer than 300.
  const body = screen.getByText('Form').element().parentElement;
  expect(body?.scrollHeight).toBe(2000);
  expect(body?.clientHeight).toBeLessThan(300);
  await screen.rerender({ inProgress: false });
  await expect.element(screen.getByRole('progressbar')).not.toBeInTheDocument();
});

test('on a narrow page the tabs can be chosen beside a detail', async () => {
  const detail = createRawSnippet(() => ({
    render: () => '<div style="height: 50px">Connection lost</div>',
  }));
  const tabs = createRawSnippet(() => ({ render: () => '<button style="width: 300px">Logs</button>' }));
  const screen = await render(Page, { title: 'web', detail, tabs });
  screen.container.style.width = '320px';
  const bottom = screen.getByText('Connection lost').element().getBoundingClientRect().bottom;
  // The button is 300 pixels wide on a page of 320, so it can't stand next to the detail. Its top
  // has to lie under the detail's lower edge, or the two would overlap.
  expect(screen.getByRole('button', { name: 'Logs' }).element().getBoundingClientRect().top).toBeGreaterThan(
    bottom,
  );
});
