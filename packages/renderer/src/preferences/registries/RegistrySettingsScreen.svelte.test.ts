/*
 * Drives the registries page against a small fake of the main process, from the login forms to the
 * list of registries. The fake works on the shared `registries`, `tokenId` and `suggested`, which
 * are set anew before each test: it takes only the secret `right`, changes the list and then sends
 * the matching event. Tests that need a slow, failing or untrusted registry replace single answers
 * before they call `show`. Between page and fake stands `RegistryLogins`, whose handling of
 * tokens, cancelling and retries is what most of the tests are about.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { Registry, RegistrySuggestedProvider } from '@velkor-desktop/core-api/image-registry';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import RegistrySettingsScreen from './RegistrySettingsScreen.svelte';

let registries: Registry[];
let tokenId: number;
let suggested: RegistrySuggestedProvider[];

/**
 * Its provider isn't the first of the names answered below, so an update that simply took the
 * first would be noticed.
 */
const work: Registry = { source: 'other', serverUrl: 'work.example.com', username: 'me', secret: 'old' };
const WRONG = 'Wrong Username or Password.';
/**
 * Includes `self-signed certificate`, one of the wordings by which `RegistryLogins` recognises an
 * untrusted server. The text around it shows that the match may lie anywhere in the message.
 */
const UNTRUSTED = 'Unable to find auth info for https://a/v2/. Error: Error: self-signed certificate';
/** Node.js adds it for its own users. */
const ADVICE = '; if the root CA is installed locally, try running Node.js with --use-system-ca';

async function show() {
  page.send('extensions-started');
  return render(RegistrySettingsScreen);
}

beforeEach(() => {
  registries = [work];
  tokenId = 0;
  suggested = [
    { name: 'Work', url: 'work.example.com' },
    { name: 'Docker Hub', url: 'docker.io' },
  ];
  page.answer({
    getConfigurationProperties: async () => ({}),
    // Tokens count from 1 in each test, so a cancelled login can be told by its number.
    getCancellableTokenSource: async () => ++tokenId,
    getImageRegistries: async () => registries,
    getImageSuggestedRegistries: async () => suggested,
    getImageRegistryProviderNames: async () => ['velkor', 'other'],
    createImageRegistry: async (_provider, { secret, source = '', ...login }) => {
      if (secret !== 'right') throw new Error(WRONG);
      // The list changes before the event goes out, so whoever reads it on hearing the event finds
      // the new login.
      registries = [...registries, { ...login, source, secret }];
      page.send('registry-register', { ...login, source });
    },
    updateImageRegistry: async registry => {
      if (registry.secret !== 'right') throw new Error(WRONG);
      // Replacing the whole list is enough as long as `work` is the only registry in it.
      registries = [registry];
      page.send('registry-update', registry);
    },
  });
});

test('a new registry is added once it takes the login', async () => {
  const screen = await show();
  await screen.getByRole('button', { name: 'Add registry' }).click();
  const dialog = screen.getByRole('dialog');
  const add = dialog.getByRole('button', { name: 'Add' });
  await expect.element(add).toBeDisabled();
  // The address is trimmed before its scheme and closing slashes are removed. The other way round,
  // the space at the end would keep the slash from being found. What remains is
  // `new.example.com:5000`.
  await dialog.getByLabelText('URL (HTTPS only)').fill('https://new.example.com:5000/ ');
  await dialog.getByPlaceholder('Username').fill('me');
  await dialog.getByPlaceholder('Password').fill('wrong');
  await add.click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(WRONG);

  await dialog.getByPlaceholder('Password').fill('right');
  await add.click();
  await expect.element(screen.getByRole('row', { name: 'new.example.com:5000' })).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  // A new login goes to the first provider name that is answered, here `velkor`.
  expect(registries[1]).toMatchObject({ source: 'velkor', serverUrl: 'new.example.com:5000' });
});

test('a login that is cancelled while a slow registry is asked is not kept, and holds up no other', async () => {
  // Both the changed and the new login wait for this one promise, so they are cancelled while
  // their requests are under way.
  const answer = Promise.withResolvers<void>();
  const cancelled = vi.fn(async () => {});
  page.answer({
    createImageRegistry: () => answer.promise,
    updateImageRegistry: () => answer.promise,
    cancelToken: cancelled,
    showMessageBox: async () => ({ response: 'Cancel' }),
  });
  const screen = await show();
  const row = screen.getByRole('row', { name: 'Work' });
  await row.getByRole('button', { name: 'kebab menu' }).click();
  await screen.getByRole('button', { name: 'Edit password' }).click();
  await row.getByRole('button', { name: 'Login' }).click();
  await row.getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => cancelled.mock.calls).toEqual([[1]]);

  const add = screen.getByRole('dialog').getByRole('button', { name: 'Add' });
  const enter = async (location: string) => {
    await screen.getByRole('button', { name: 'Add registry' }).click();
    await screen.getByLabelText('URL (HTTPS only)').fill(location);
    await screen.getByPlaceholder('Username').fill('me');
    await screen.getByPlaceholder('Password').fill('right');
  };
  await enter('slow.example.com');
  await add.click();
  await screen.getByRole('button', { name: 'Cancel' }).click();
  // Token 2 belongs to the new login. The one entered next is only filled in, so it has no token
  // yet.
  await expect.poll(() => cancelled.mock.calls).toEqual([[1], [2]]);
  await enter('right.example.com');
  // Each login has its own `inProgress`, so the request that still hangs doesn't disable the
  // button for this one.
  await expect.element(add).toBeEnabled();
  // Nobody waits any more for what it would take to trust it.
  answer.reject(new Error(UNTRUSTED));
  // The late error matches the pattern for untrusted servers. Were `isCancelled` not looked at,
  // the question would now be asked, and it would take the place of the dialog in which the next
  // login is being entered.
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  expect(window.showMessageBox).not.toHaveBeenCalled();
});

test.each([
  ['is kept', undefined],
  ['tells why it failed', WRONG],
])('a login that goes on while the next one is entered %s', async (_case, failure) => {
  // This name contains `Docker Hub` as well, which is why the first row is looked up with `exact`.
  suggested.push({ name: 'Docker Hub mirror', url: 'mirror.docker.io' });
  const answer = Promise.withResolvers<void>();
  page.answer({
    createImageRegistry: () => answer.promise,
    unregisterImageRegistry: async () => {},
    showMessageBox: async () => ({ response: 'Dismiss' }),
  });
  const screen = await show();
  const row = screen.getByRole('row', { name: 'Docker Hub', exact: true });
  const next = screen.getByRole('row', { name: 'Docker Hub mirror' });
  await row.getByRole('button', { name: 'Configure' }).click();
  await row.getByPlaceholder('Username').fill('me');
  await row.getByPlaceholder('Password').fill('right');
  await row.getByRole('button', { name: 'Login' }).click();
  // Configuring the next row puts a new object into `added`, so when the answer comes, `add` sees
  // that its own login is no longer the one on show.
  await next.getByRole('button', { name: 'Configure' }).click();
  await next.getByPlaceholder('Username').fill('other');
  if (failure) answer.reject(new Error(failure));
  else answer.resolve();
  // The first row's fields are gone by now, so a failure is told in a message box; a success needs
  // none.
  await expect
    .poll(() => vi.mocked(window.showMessageBox).mock.calls)
    .toMatchObject(failure ? [[{ title: 'Unable to add docker.io', message: failure }]] : []);
  expect(window.unregisterImageRegistry).not.toHaveBeenCalled();
  // The late answer must not begin a new login, as that would empty the fields being filled in.
  await expect.element(next.getByPlaceholder('Username')).toHaveValue('other');
});

test('a suggested registry becomes a configured one', async () => {
  const screen = await show();
  const row = screen.getByRole('row', { name: 'Docker Hub' });
  await row.getByRole('button', { name: 'Configure' }).click();
  await row.getByPlaceholder('Username').fill('me');
  await row.getByPlaceholder('Password').fill('right');
  await row.getByRole('button', { name: 'Login' }).click();
  await expect.element(row.getByText('me', { exact: true })).toBeVisible();
  expect(registries[1]).toMatchObject({ serverUrl: 'docker.io' });
});

test('a changed login stays with its provider, and what was typed outlives other changes', async () => {
  const screen = await show();
  const row = screen.getByRole('row', { name: 'Work' });
  const edit = async (secret: string) => {
    await row.getByRole('button', { name: 'kebab menu' }).click();
    await screen.getByRole('button', { name: 'Edit password' }).click();
    await row.getByPlaceholder('Password').fill(secret);
  };
  await edit('typed');
  await row.getByRole('button', { name: 'Cancel' }).click();
  // Whoever works from the keyboard goes on in the row.
  await expect.element(row.getByRole('button', { name: 'Show password' })).toHaveFocus();
  await row.getByRole('button', { name: 'Show password' }).click();
  // The cancelled change took `typed` with it, and the stored secret is shown again.
  await expect.element(row.getByText('old')).toBeVisible();

  await edit('wrong');
  await row.getByRole('button', { name: 'Login' }).click();
  await expect.element(row.getByRole('alert')).toHaveTextContent(WRONG);
  // An event about some other registry must not touch the open form. The changed login is kept
  // under source, address and user name, apart from the list of registries.
  page.send('registry-update', { name: 'Another', url: 'another.example.com' });
  await expect.element(row.getByPlaceholder('Password')).toHaveValue('wrong');
  await row.getByPlaceholder('Password').fill('right');
  await row.getByRole('button', { name: 'Login' }).click();
  await expect.element(row.getByRole('button', { name: 'Show password' })).toBeVisible();
  // The provider is still `other`, and the name and icon shown in the row aren't sent along.
  // `toEqual` passes over fields that are undefined, as `insecure` is here.
  expect(registries).toEqual([{ ...work, secret: 'right' }]);
});

test.each([
  ['Add', true],
  ['Cancel', false],
])('a certificate that nobody vouches for: %s', async (response, isAdded) => {
  // Refuses until `insecure` is set, as a server with a self-signed certificate would be refused.
  const create = vi.fn(async (_provider: string, { insecure }: { insecure?: boolean }) => {
    if (!insecure) throw new Error(`${UNTRUSTED}${ADVICE}`);
  });
  page.answer({ createImageRegistry: create, showMessageBox: async () => ({ response }) });
  const screen = await show();
  await screen.getByRole('button', { name: 'Add registry' }).click();
  const dialog = screen.getByRole('dialog');
  await dialog.getByLabelText('URL (HTTPS only)').fill('a');
  await dialog.getByPlaceholder('Username').fill('me');
  await dialog.getByPlaceholder('Password').fill('right');
  await dialog.getByRole('button', { name: 'Add' }).click();
  await expect.poll(() => vi.mocked(window.showMessageBox).mock.calls).toHaveLength(1);
  // The question hides the dialog while it is open. After `Add` the retry succeeds and the dialog
  // stays closed; after `Cancel` it returns with the first error.
  if (isAdded) await expect.element(dialog).not.toBeInTheDocument();
  else await expect.element(dialog.getByRole('alert')).toHaveTextContent(UNTRUSTED);
  // The first call goes out without `insecure`, and only a user who agrees causes the second one.
  expect(create).toHaveBeenCalledTimes(isAdded ? 2 : 1);
});

test('who trusts one registry without a valid certificate is asked about the next', async () => {
  const insecurely: string[] = [];
  page.answer({
    createImageRegistry: async (_provider, { serverUrl, insecure }) => {
      if (!insecure) throw new Error(UNTRUSTED);
      insecurely.push(serverUrl);
      // Even the trusted request fails, so the dialog stays open and the same login can be sent
      // again with another address.
      throw new Error(WRONG);
    },
    // Agrees to the first question and declines once a request has gone out insecurely.
    showMessageBox: async () => ({ response: insecurely.length === 0 ? 'Add' : 'Cancel' }),
  });
  const screen = await show();
  await screen.getByRole('button', { name: 'Add registry' }).click();
  const dialog = screen.getByRole('dialog');
  await dialog.getByPlaceholder('Username').fill('me');
  await dialog.getByPlaceholder('Password').fill('typo');
  for (const [location, reason] of [
    ['a', WRONG],
    ['b', UNTRUSTED],
  ] as const) {
    await dialog.getByLabelText('URL (HTTPS only)').fill(location);
    await dialog.getByRole('button', { name: 'Add' }).click();
    await expect.element(dialog.getByRole('alert')).toHaveTextContent(reason);
  }
  // Trust is remembered as an address, not as a yes or no: `a` doesn't match `b`, so `b` is tried
  // with the certificate checked and asked about anew. A mere flag would have put `b` into this
  // list too.
  expect(insecurely).toEqual(['a']);
});
