/*
 * Renders the whole dashboard in a browser against a faked `window` API. Before each test the
 * settings, stores and answers are set afresh, and a test then overrides just the answers that it
 * needs. Events sent through the fake page stand for changes that come from outside the dashboard.
 * Module state such as the last layout does carry over between tests, so they await the final
 * display.
 */
import '../testing/fakePage.ts';
import '../page.css';
import type { ListOrganizerItem } from '@velkor-desktop/core-api/list-organizer-item';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import { tablePersistence } from '@velkor-desktop/ui';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { ListConfigStorage } from '../app/ListConfigStorage.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import DashboardScreen from './DashboardScreen.svelte';
import { notificationsList } from './notifications/notificationsList.ts';

/**
 * The label equals the id, as in the items that the layout makes itself.
 */
const item = (id: string, originalOrder: number, enabled = true): ListOrganizerItem => ({
  id,
  label: id,
  enabled,
  originalOrder,
});

let settings: Record<string, unknown>;

beforeEach(() => {
  window.dispatchEvent(new Event('extensions-already-started'));
  settings = { 'releaseNotesBanner.show': 'show' };
  tablePersistence.storage = new ListConfigStorage();
  notificationsList.set([]);
  providerInfos.set([providerInfo({ containerConnections: [containerConnectionInfo()] })]);
  page.answer({
    isExperimentalConfigurationEnabled: async () => false,
    // Answers with all requested sections, enabled and in the order asked for, as if the user had
    // changed nothing.
    loadListConfig: async (_kind, names) => names.map((name, index) => item(name, index)),
    saveListConfig: async () => {},
    resetListConfig: async (_kind, names) => names.map((name, index) => item(name, index)),
    getConfigurationValue: async key => settings[key],
    // Besides storing the value it announces the change, so that whatever follows the setting
    // reacts.
    updateConfigurationValue: async (key, value) => {
      settings[key] = value;
      page.send('onDidChangeConfiguration', { key, value, scope: 'DEFAULT' });
    },
    getVelkorDesktopVersion: async () => '2.0.0',
    // The summary holds a button directive with a command, which a test below expects not to
    // become a button.
    velkorDesktopGetReleaseNotes: async () => ({
      releaseNotesAvailable: true,
      notesURL: 'https://example.com/notes',
      notes: { title: 'What is new', summary: 'Much :button[Do it]{command="delete-all"}' },
    }),
    listGuides: async () => [
      {
        id: 'pods',
        url: 'https://example.com',
        title: 'Understand Pods',
        description: '',
        categories: [],
        icon: '',
      },
    ],
    telemetryTrack: async () => {},
  });
});

test('shows the sections that the user wants, in the order of the user', async () => {
  page.answer({
    // The enhanced dashboard has System Overview and lacks Providers.
    isExperimentalConfigurationEnabled: async () => true,
    loadListConfig: async () => [
      item('Providers', 4),
      item('Learning Center', 3),
      item('Release Notes', 0, false),
      item('System Overview', 1),
    ],
    getDashboardSystemOverviewStatus: async () => ({ status: 'healthy', text: 'All systems operational' }),
  });
  const screen = await render(DashboardScreen);
  await expect.element(screen.getByText('Understand Pods')).toBeVisible();
  const content = screen.getByRole('region', { name: 'content', exact: true });
  // Only headers of expanded sections match, so their texts tell which of these sections are shown
  // and in what order.
  const sections = content.getByRole('button', { expanded: true });
  // Polling repeats the query, since `all()` takes just the elements present at that moment.
  await expect
    .poll(() => sections.all().map(each => each.element().textContent.trim()))
    .toEqual(['Learning Center', 'System Overview']);
  await expect.element(screen.getByText('What is new')).not.toBeInTheDocument();
  // Providers is enabled in the stored layout, but isn't among the sections of the enhanced
  // dashboard.
  await expect.element(screen.getByRole('region', { name: 'Docker Provider' })).not.toBeInTheDocument();

  await screen.getByRole('button', { name: 'Configure Dashboard Sections' }).click();
  await screen.getByRole('button', { name: 'Release Notes' }).click();
  await expect.element(screen.getByText('What is new')).toBeVisible();
  // Providers was filtered out on loading and so is missing here too. The others keep the user's
  // order together with their original positions.
  expect(window.saveListConfig).toHaveBeenLastCalledWith('dashboard', [
    item('Learning Center', 3),
    item('Release Notes', 0),
    item('System Overview', 1),
  ]);
  await screen.getByText('Reset Layout').click();
  // The reset answer lists the names in the sections' own order, where System Overview precedes
  // Learning Center.
  await expect
    .poll(() => sections.all().map(each => each.element().textContent.trim()))
    .toEqual(['System Overview', 'Learning Center']);
});

test('shows all sections when the layout cannot be read', async () => {
  page.answer({
    loadListConfig: async () => {
      throw new Error('The disk is gone');
    },
  });
  const screen = await render(DashboardScreen);
  // The refresh ran before the failing load and turned the enhanced dashboard off, so Providers is
  // among the sections again.
  await expect.element(screen.getByRole('region', { name: 'Docker Provider' })).toBeVisible();
  await expect.element(screen.getByText('What is new')).toBeVisible();
});

test('a collapsed section stays so, and follows the setting', async () => {
  // Set before rendering, because the section reads its setting when it is made; without a value
  // it would be expanded.
  settings['learningCenter.expanded'] = false;
  const screen = await render(DashboardScreen);
  const header = screen.getByRole('button', { name: 'Learning Center' });
  await expect.element(header).toHaveAttribute('aria-expanded', 'false');
  await header.click();
  await expect.element(screen.getByText('Understand Pods')).toBeVisible();
  expect(settings['learningCenter.expanded']).toBe(true);
  // Only the click counts as usage: applying the stored `false` tracked nothing.
  expect(window.telemetryTrack).toHaveBeenCalledExactlyOnceWith('dashboard.healthCard.expanded', undefined);
  // A change from elsewhere must reach a section that is already on display.
  page.send('onDidChangeConfiguration', { key: 'learningCenter.expanded', value: false, scope: 'DEFAULT' });
  await expect.element(header).toHaveAttribute('aria-expanded', 'false');
});

test('release notes go for good once dismissed, and their text runs no commands', async () => {
  const screen = await render(DashboardScreen);
  await expect.element(screen.getByText(/^Much/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Do it' })).not.toBeInTheDocument();
  // The button depends on the event sent next, not on the release notes.
  await expect.element(screen.getByRole('button', { name: 'Update' })).not.toBeInTheDocument();
  page.send('app-update-available', true);
  await expect.element(screen.getByRole('button', { name: 'Update' })).toBeVisible();
  await screen.getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(screen.getByText('What is new')).not.toBeInTheDocument();
  // Dismissing stores the version that the fake reports, in place of "show".
  expect(settings['releaseNotesBanner.show']).toBe('2.0.0');
  page.send('onDidChangeConfiguration', { key: 'releaseNotesBanner.show', value: 'show', scope: 'DEFAULT' });
  await expect.element(screen.getByText('What is new')).toBeVisible();
});

// News 4 isn't highlighted, so the first three are 5, 3 and 2; deleting 5 lets 1 move up.
test('shows the newest three notifications that matter', async () => {
  const news = [5, 4, 3, 2, 1].map(id => ({
    id,
    extensionId: 'core',
    title: `News ${id}`,
    type: 'info' as const,
    highlight: id !== 4,
  }));
  notificationsList.set(news);
  // Filters the original list, which suffices for a single deletion; a second one would bring the
  // first card back.
  page.answer({ removeNotification: async id => notificationsList.set(news.filter(card => card.id !== id)) });
  const screen = await render(DashboardScreen);
  const titles = screen.getByLabelText('Notification title');
  const shown = () => titles.all().map(title => title.element().textContent.trim());
  await expect.poll(shown).toEqual(['News 5', 'News 3', 'News 2']);
  await screen.getByRole('button', { name: 'Delete notification 5' }).click();
  await expect.poll(shown).toEqual(['News 3', 'News 2', 'News 1']);
});

test('notifications are markdown, in which quoted paths of Windows stay whole', async () => {
  // In plain markdown `\.` would lose its backslash and `\\` would shrink to one. The second path
  // also has backticks, which the quoting must not take for its end.
  const paths = ['C:\\Users\\me\\.kube\\config', '\\\\server\\`_share`'];
  // Outside the quotes markdown still applies: `**hold**` loses its asterisks, and the escaped one
  // stays as text.
  const body = `${paths.map(quoteAsCode).join(' and ')} **hold** no \\*.yaml`;
  notificationsList.set([
    { id: 1, extensionId: 'core', title: 'Kubeconfig', type: 'warn', highlight: true, body },
  ]);
  const screen = await render(DashboardScreen);
  await expect
    .element(screen.getByLabelText('Notification description'))
    .toHaveTextContent(`${paths.join(' and ')} hold no *.yaml`);
});
