/*
 * Renders one preference row against a faked `window` API and checks what it shows, what it saves
 * and when. Reads are answered from the shared `stored`, so a test sets that before it calls
 * `show`, and `saved` then gathers what was sent. `EditedSetting` holds a change back for a while
 * before it saves, which is why some tests poll, while those about saving at once look
 * immediately.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import { getSettingTitle } from './getSettingTitle.ts';
import PreferenceRecordRow from './PreferenceRecordRow.svelte';

type Setting = Partial<IConfigurationPropertyRecordedSchema>;

const SCOPE = 'DEFAULT';
let stored: unknown;

/**
 * The spread comes last, so a test's own fields win over these.
 */
const show = (setting: Setting) =>
  render(PreferenceRecordRow, {
    record: { id: 'a.b', title: 'A', parentId: 'a', description: 'Sample', scope: SCOPE, ...setting },
  });
/**
 * Each entry is the argument list of one call, such as `['a.b', true, 'DEFAULT']`. Plain updates
 * come before experimental ones, whatever their order in time.
 */
const saved = (): unknown[] =>
  [window.updateConfigurationValue, window.updateExperimentalConfigurationValue].flatMap(
    update => vi.mocked(update).mock.calls,
  );

beforeEach(() => {
  page.answer({
    getConfigurationValue: async () => stored,
    updateConfigurationValue: async () => {},
    updateExperimentalConfigurationValue: async () => {},
  });
});

// The last two columns are what is stored before the click and what is saved after it. A feature
// of type `object` saves `{}` when switched on, not `true`, and `false` in place of its own
// settings when switched off.
test.each<[string, Setting, unknown, unknown]>([
  ['switch', { type: 'boolean' }, false, true],
  ['feature that is switched on', { type: 'object', experimental: {} }, false, {}],
  ['feature that is switched off', { type: 'object', experimental: {} }, { own: 1 }, false],
])('saves a %s', async (_case, setting, before, after) => {
  stored = before;
  const screen = await show(setting);
  const toggle = screen.getByRole('checkbox', { name: 'Sample' });
  await expect.element(screen.getByText(before ? 'Enabled' : 'Disabled')).toBeVisible();
  await toggle.click();
  await expect.poll(saved).toEqual([['a.b', after, SCOPE]]);
});

test.each<[string, Setting, string, unknown]>([
  ['text', { type: 'string' }, 'new', 'new'],
  ['password', { type: 'string', format: 'password' }, 'new', 'new'],
  ['path', { type: 'string', format: 'folder' }, '/new', '/new'],
  ['number', { type: 'number', maximum: 4, default: 8 }, '3', 3],
])('saves a %s once, however often it was changed', async (_case, setting, typed, value) => {
  stored = undefined;
  const screen = await show(setting);
  const input = screen.getByRole('textbox', { name: 'Sample' });
  await input.fill('2');
  await input.fill(typed);
  // Had the `2` been saved too, there would be two entries: each accepted change clears the timer
  // of the one before.
  await expect.poll(saved).toEqual([['a.b', value, SCOPE]]);
});

test('shows no other value before the stored one', async () => {
  // The read hangs until the test resolves it, which holds the row in its state before loading.
  const reading = Promise.withResolvers<boolean>();
  page.answer({ getConfigurationValue: () => reading.promise });
  const screen = await show({ type: 'boolean' });
  await expect.element(screen.getByText('Disabled')).not.toBeVisible();
  reading.resolve(true);
  await expect.element(screen.getByText('Enabled')).toBeVisible();
});

test('follows changes made elsewhere, but not into what is being typed', async () => {
  stored = 'old';
  const screen = await show({ type: 'string', default: 'standard' });
  const input = screen.getByRole('textbox');
  await expect.element(input).toHaveValue('old');
  const announce = (value: string): void => {
    // Stored before it is announced, because `EditedSetting` takes only the key from the event and
    // reads the value again.
    stored = value;
    page.send('configuration-changed', { key: 'a.b', value });
  };
  announce('other');
  await expect.element(input).toHaveValue('other');
  await input.fill('typed');
  // A save is still waiting here, so the reload that this sets off leaves the typed text alone.
  announce('late');
  await expect.poll(saved).toEqual([['a.b', 'typed', SCOPE]]);
  await expect.element(input).toHaveValue('typed');

  await screen.getByRole('button', { name: 'Reset to default value' }).click();
  await expect.element(input).toHaveValue('standard');
  await expect.element(input).toHaveFocus();
  // No polling is needed, as `resetToDefault` saves without the delay.
  expect(saved()).toHaveLength(2);
});

test.each(['left', 'closed', 'acted on'])('saves what was typed just before the page was %s', async way => {
  const screen = await show({ type: 'string' });
  await screen.getByRole('textbox').fill('last');
  if (way === 'left') await screen.unmount();
  else if (way === 'closed') window.dispatchEvent(new Event('beforeunload'));
  else await userEvent.tab();
  // Checked without polling: a save that waited for its timer would be missing here.
  expect(saved()).toEqual([['a.b', 'last', SCOPE]]);
});

test('says what is wrong, and saves no number out of range', async () => {
  stored = 3;
  page.answer({
    updateConfigurationValue: async () => {
      throw new Error('The disk is full');
    },
  });
  const screen = await show({ type: 'integer', maximum: 4 });
  const error = screen.getByRole('img', { name: 'Error' });
  // On the way to 45.
  await screen.getByRole('textbox').fill('4');
  // The `4` is valid and starts a save that is still waiting; refusing `45` has to drop it, or the
  // tab below would send the `4`.
  await screen.getByRole('textbox').fill('45');
  await userEvent.tab();
  expect(saved()).toEqual([]);
  await error.hover();
  await expect.element(screen.getByText('The value cannot be greater than 4.')).toBeVisible();
  await screen.getByRole('textbox').fill('3');
  await expect.element(error).not.toBeInTheDocument();
  await screen.getByRole('textbox').fill('4');
  // The call is recorded although it rejects; the failure then becomes the setting's `error`.
  await expect.poll(saved).toEqual([['a.b', 4, SCOPE]]);
  await error.hover();
  await expect.element(screen.getByText('The disk is full.')).toBeVisible();
});

test('what the administrator has locked stays as it is', async () => {
  stored = 'theirs';
  const screen = await show({ type: 'string', default: '', locked: true });
  await expect.element(screen.getByRole('textbox')).toHaveValue('theirs');
  await expect.element(screen.getByRole('textbox')).toHaveAttribute('readonly');
  await expect.element(screen.getByText('Managed')).toBeVisible();
  // A locked setting can't be reset, whatever its default.
  await expect.element(screen.getByRole('button', { name: 'Reset' })).not.toBeInTheDocument();
});

test('a setting without a name is called after its key', () => {
  // The short form takes `ExitOnClose` and puts a space before each capital that follows another
  // character; the full form joins all segments first.
  expect(getSettingTitle({ id: 'preferences.ExitOnClose' })).toBe('Exit On Close');
  expect(getSettingTitle({ id: 'preferences.ExitOnClose' }, 'full')).toBe('Preferences Exit On Close');
});
