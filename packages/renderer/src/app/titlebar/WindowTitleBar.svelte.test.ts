/*
 * Checks the title bar in a browser: which buttons, logo and title it has on each platform, how
 * its maximise button behaves, and how the back button shows the history. Each test first sets the
 * answers about platform and frame, since the bar asks for them when it is rendered. The history
 * test works on the shared router, and its steps build on each other.
 */
import '../../testing/fakePage.ts';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { router } from '../../navigation/Router.ts';
import { page } from '../../testing/fakePage.ts';
import WindowTitleBar from './WindowTitleBar.svelte';

/**
 * Only the platform and the frame differ between the tests; the other answers are fixed.
 */
function answer(platform: string, isFramed: boolean): void {
  page.answer({
    getTitleBarText: async () => 'Velkor Desktop',
    getOsPlatform: async () => platform,
    isWindowFramed: async () => isFramed,
    windowMaximize: async () => {},
    telemetryTrack: async () => {},
    getCommandPaletteSearchOptions: async () => [],
    getDocumentationItems: async () => [],
  });
}

/**
 * The order counts, because the names are compared as a list.
 */
const always = ['Back (hold for history)', 'Forward (hold for history)', 'Search'];
const own = ['Minimize', 'Maximize', 'Close'];

// The columns are platform, frame, buttons, logo and title. The bar has window buttons of its own
// on win32 and on linux without a frame, but not on freebsd, which still gets the logo.
test.each([
  ['linux', true, always, false, ''],
  ['linux', false, [...always, ...own], true, ''],
  ['win32', false, [...always, ...own], true, 'Velkor Desktop'],
  ['darwin', false, always, false, ''],
  ['freebsd', false, always, true, ''],
])('on %s, framed by the desktop: %s', async (platform, isFramed, buttons, hasLogo, title) => {
  answer(platform, isFramed);
  const screen = await render(WindowTitleBar);
  // The answers arrive asynchronously, so the buttons are read only once the bar is there.
  await expect.element(screen.getByRole('button', { name: 'Search' })).toBeVisible();
  const names = screen
    .getByRole('button')
    .all()
    .map(button => button.element().getAttribute('aria-label') ?? button.element().textContent?.trim());
  expect(names).toEqual(buttons);
  expect(screen.container.querySelector('image') !== null).toBe(hasLogo);
  // An empty title is contained in any text, so for those rows it is the count in the next check
  // that shows its absence.
  expect(screen.container.querySelector('header')?.textContent).toContain(title);
  expect(screen.getByText('Velkor Desktop').all()).toHaveLength(title ? 1 : 0);
});

test('the button to maximise a window restores it next, and takes no focus from where the user types', async () => {
  answer('win32', false);
  const screen = await render(WindowTitleBar);
  const search = screen.getByRole('button', { name: 'Search' });
  // A click would normally move the focus to the button that is clicked.
  search.element().focus();
  await screen.getByTitle('Maximize').click();
  await expect.element(search).toHaveFocus();
  await screen.getByTitle('Restore').click();
  await expect.element(screen.getByTitle('Maximize')).toBeVisible();
  // Maximising and restoring go through the same call, so two clicks make two calls.
  expect(window.windowMaximize).toHaveBeenCalledTimes(2);
});

test('holding the back button lists what it leads to', async () => {
  answer('linux', true);
  // Set before the bar is rendered, so that the Dashboard is the page the history leads back to.
  router.goto('/');
  const screen = await render(WindowTitleBar);
  router.goto('/images');
  router.goto('/volumes');
  const back = screen.getByRole('button', { name: /^Back/ });
  // The delay is the time between press and release, which makes this a hold instead of a click.
  await back.click({ delay: 700 });
  const list = screen.getByLabelText('Back history');
  // The nearest page comes first, and Volumes, the current one, is not listed.
  expect(
    list
      .getByRole('button')
      .all()
      .map(option => option.element().textContent?.trim()),
  ).toEqual(['Images', 'Dashboard']);
  // Goes back two steps at once. Nothing lies before the Dashboard, hence the disabled button.
  await list.getByRole('button', { name: 'Dashboard' }).click();
  await expect.element(list).not.toBeInTheDocument();
  await expect.element(back).toBeDisabled();

  // One step forward from the Dashboard leads to Images, so the list opened next has the Dashboard
  // as its only entry.
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await vi.waitFor(() =>
    expect(window.telemetryTrack).toHaveBeenLastCalledWith('navigation.forward', undefined),
  );
  await expect.element(back).toBeEnabled();
  back.element().focus();
  // With the keyboard the list opens without a hold, and its first entry takes the focus.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(list.getByRole('button', { name: 'Dashboard' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(back).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(back).toBeDisabled();
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await expect.element(back).toBeEnabled();
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  // While the user types in a field, these keys must not navigate. A step back from Images would
  // reach the Dashboard and disable the button.
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.element(back).toBeEnabled();
  field.remove();
});
