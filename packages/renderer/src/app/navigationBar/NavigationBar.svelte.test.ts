/*
 * Renders the navigation bar in a browser and works it with pointer, mouse and keyboard. The fake
 * page answers for the configuration, and sends each stored value back as a change, so a width
 * makes the whole round trip. Route, registry, notifications and providers are stores shared by
 * the module; before each test the viewport, the answers, the entries and the route are set anew,
 * while the other two are set by the tests that need them.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { NotificationCard } from '@velkor-desktop/core-api/notification';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent, page as view } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { notificationsList } from '../../dashboard/notifications/notificationsList.ts';
import { followLink } from '../../navigation/followLink.ts';
import { followPage, visitList } from '../../navigation/ListVisit.svelte.ts';
import type { RouteMeta } from '../../navigation/Route.ts';
import { router } from '../../navigation/Router.ts';
import { authenticationProviders } from '../../preferences/authentication/authenticationProviders.ts';
import { page } from '../../testing/fakePage.ts';
import { createNavigationEntry } from './entries/createNavigationEntry.ts';
import NavigationBar from './NavigationBar.svelte';
import { navigationRegistry } from './navigationRegistry.ts';
import SubmenuNavigation from './SubmenuNavigation.svelte';

const WIDTH = 'preferences.navigationBarWidth';

/**
 * Fills in what the type asks for besides the address.
 */
const at = (url: string): RouteMeta => ({ url, path: '', params: {}, query: {}, breadcrumbs: [] });

async function renderBar(url = '/') {
  const exitSettingsCallback = vi.fn();
  const screen = await render(NavigationBar, { meta: at(url), exitSettingsCallback });
  const handle = screen.getByRole('separator', { name: 'Resize navigation bar' });
  return { screen, handle, exitSettingsCallback };
}

let storedWidth = 160;

beforeEach(async () => {
  await view.viewport(1050, 700);
  storedWidth = 160;
  page.answer({
    getConfigurationValue: async () => storedWidth,
    updateConfigurationValue: async (key, value) =>
      page.send('onDidChangeConfiguration', { key, value, scope: 'DEFAULT' }),
  });
  navigationRegistry.set([
    createNavigationEntry({ name: 'Containers', link: '/containers', counter: () => 3 }),
    createNavigationEntry({ name: 'Pods', link: '/pods' }),
  ]);
  router.goto('/');
});

test('is as wide as the user drags it, within bounds', async () => {
  const { handle } = await renderBar();
  const element = handle.element();
  await expect.element(handle).toHaveAttribute('aria-valuenow', '160');
  const pointer = (type: string, clientX: number): boolean =>
    element.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }));
  // The events are made by hand, and the browser's own method throws for a pointer that isn't
  // active.
  element.setPointerCapture = () => {};

  pointer('pointerdown', 160);
  // A move by 30.4 from 160 is rounded to 190.
  pointer('pointermove', 190.4);
  await expect.element(handle).toHaveAttribute('aria-valuenow', '190');
  // Far beyond the bound, the width stops at 240. The move after the release changes nothing, and
  // the width is stored once, not with each move.
  pointer('pointermove', 900);
  pointer('pointerup', 900);
  pointer('pointermove', 100);
  await expect.element(handle).toHaveAttribute('aria-valuenow', '240');
  expect(window.updateConfigurationValue).toHaveBeenCalledExactlyOnceWith(WIDTH, 240);

  // A width from the configuration is held within the bounds as well: 10 becomes 50.
  page.send('onDidChangeConfiguration', { key: WIDTH, value: 10, scope: 'DEFAULT' });
  await expect.element(handle).toHaveAttribute('aria-valuenow', '50');
  expect(document.documentElement.style.getPropertyValue('--spacing-leftnavbar')).toBe('50px');
});

test('a double click on its edge leaves only the icons, whose names are tooltips', async () => {
  const { screen, handle } = await renderBar('/containers/1/logs');
  const containers = screen.getByRole('link', { name: 'Containers' });
  await expect.element(containers).toHaveAttribute('aria-current', 'page');
  await expect.element(screen.getByRole('link', { name: 'Dashboard' })).not.toHaveAttribute('aria-current');
  // As long as the names are shown in the bar, hovering brings no tooltip. The 3 in its text is
  // what the entry's counter returns.
  await containers.hover();
  await expect.element(screen.getByText('Containers (3)')).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Settings title')).toBeVisible();

  await handle.dblClick();
  await expect.element(screen.getByLabelText('Settings title')).not.toBeInTheDocument();
  await containers.hover();
  await expect.element(screen.getByText('Containers (3)')).toBeVisible();
  // Unfolds to the full 240, not to the 160 that the bar had before.
  await handle.dblClick();
  await expect.element(handle).toHaveAttribute('aria-valuenow', '240');
});

test('leaves the pages their room where everything is enlarged', async () => {
  // Half of 1050 by 700, which is what a page has left at a zoom of 200 percent. The bar shrinks
  // to 50 and can't be resized; the stored 160 counts again once there is room.
  await view.viewport(525, 350);
  const { screen, handle } = await renderBar();
  await expect.element(screen.getByRole('navigation')).toHaveStyle({ width: '50px' });
  await expect.element(handle).not.toBeInTheDocument();
  await view.viewport(640, 600);
  await expect.element(screen.getByRole('navigation')).toHaveStyle({ width: '160px' });
});

test('lists are opened anew, also from one of their objects', async () => {
  // The bar is rendered without the rest of the app, so the test itself has the window follow
  // links, and stops that even if it fails.
  window.addEventListener('click', followLink);
  onTestFinished(() => window.removeEventListener('click', followLink));
  const { screen } = await renderBar('/containers/1/logs');
  const jobs = createNavigationEntry({ name: 'Jobs', link: '/kubernetes/jobs' });
  await render(SubmenuNavigation, { meta: at('/'), title: 'Kubernetes', link: '/kubernetes', items: [jobs] });
  for (const name of ['Containers', 'Jobs']) {
    // Going from the list to an object and back keeps the very same visit, hence the comparison by
    // identity. After a click on the link in the bar, the list gets a new one, although an object
    // was shown just before.
    const left = visitList(name);
    followPage({ url: '/an/object', params: { name: 'object' } });
    followPage({ url: '/list', params: {} });
    expect(visitList(name)).toBe(left);
    followPage({ url: '/an/object', params: { name: 'object' } });
    await screen.getByRole('link', { name }).click();
    followPage({ url: '/list', params: {} });
    expect(visitList(name)).not.toBe(left);
  }
});

test('the settings link leads into the settings and out of them', async () => {
  const { screen, exitSettingsCallback } = await renderBar('/images');
  await screen.getByRole('link', { name: 'Settings' }).click();
  const opened = vi.fn();
  // A subscriber is called at once with the current location, and the second pair of parentheses
  // ends the subscription: this reads the router once.
  router.subscribe(({ url }) => opened(url))();
  expect(opened).toHaveBeenCalledWith('/preferences/resources');
  // The bar learns where it is from `meta`, not from the router, so the new route has to be handed
  // in.
  await screen.rerender({ meta: at('/preferences/resources') });
  expect(exitSettingsCallback).not.toHaveBeenCalled();
  await screen.getByRole('link', { name: 'Settings' }).click();
  expect(exitSettingsCallback).toHaveBeenCalledOnce();
});

test('a dot tells of news that came while another page was shown', async () => {
  const news = (title: string): NotificationCard => ({ id: 1, extensionId: 'core', title, type: 'info' });
  const { screen } = await renderBar();
  const dot = screen.getByLabelText('New content available');
  // News that arrives while the dashboard is shown counts as seen, and leaving the page doesn't
  // bring the dot.
  notificationsList.set([news('seen on the dashboard')]);
  await expect.element(dot).not.toBeInTheDocument();
  router.goto('/images');
  await expect.element(dot).not.toBeInTheDocument();
  // Now the list changes while /images is shown, so the dot appears. A visit to the dashboard
  // clears it for good, until there is other news.
  notificationsList.set([news('new'), news('seen on the dashboard')]);
  await expect.element(dot).toBeInTheDocument();
  router.goto('/');
  await expect.element(dot).not.toBeInTheDocument();
  router.goto('/images');
  await expect.element(dot).not.toBeInTheDocument();
});

test('the accounts menu signs in and out, and closes with a click elsewhere', async () => {
  // Git has an account and so offers to sign out; Hub has only a request, r1, and offers to sign
  // in.
  authenticationProviders.set([
    { id: 'git', displayName: 'Git', accounts: [{ id: 's1', label: 'octo' }], sessionRequests: [] },
    {
      id: 'hub',
      displayName: 'Hub',
      accounts: [],
      sessionRequests: [{ id: 'r1', providerId: 'hub', extensionId: '', extensionLabel: 'Scan', scopes: [] }],
    },
  ]);
  page.answer({
    requestAuthenticationProviderSignOut: async () => {},
    // Fails, to show that the error's message reaches the user in a message box.
    requestAuthenticationProviderSignIn: async () => {
      throw new Error('the browser was closed');
    },
    showMessageBox: async () => ({ response: 'Dismiss' }),
  });
  const { screen } = await renderBar();
  const link = screen.getByRole('link', { name: 'Accounts' });
  await link.click();
  await screen.getByRole('button', { name: 'Sign out of Git (octo)' }).click();
  expect(window.requestAuthenticationProviderSignOut).toHaveBeenCalledExactlyOnceWith('git', 's1');
  await screen.getByRole('button', { name: 'Sign in with Hub to use Scan' }).click();
  expect(window.requestAuthenticationProviderSignIn).toHaveBeenCalledExactlyOnceWith('r1');
  // Polled, because the rejection is handled only after the click has returned.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls[0]?.[0])
    .toMatchObject({ title: 'Unable to sign in with Hub', message: 'the browser was closed' });

  // Neither signing out nor signing in has closed the menu; Escape does, and so does a click
  // outside.
  const item = screen.getByRole('button', { name: 'Manage authentication' });
  await expect.element(item).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(item).not.toBeInTheDocument();
  await link.click();
  document.body.click();
  await expect.element(item).not.toBeInTheDocument();

  // It would lie over the page that it led to.
  await link.click();
  await item.click();
  await expect.element(item).not.toBeInTheDocument();
  // The chosen item is gone with the menu, so the keyboard goes on from the link that opened it.
  await expect.element(link).toHaveFocus();
});
