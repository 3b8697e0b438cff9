/*
 * Plays extensions that ask for accounts against a registry with a made-up sign-in service and a
 * user whose answers are fixed in advance. Each question takes the next answer from the list given
 * to `setUp`, so the order of the calls in a test has to match the order of its answers. The tests
 * follow sessions, waiting requests and permissions through signing in, refusing and signing out.
 */
import type { AuthenticationSession } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { MessageBoxOptions } from '@velkor-desktop/core-api/message-box';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { expect, test, vi } from 'vitest';
import { createTestConfigurationRegistry } from '../testing/createTestConfigurationRegistry.ts';
import { AuthenticationProviderRegistry } from './AuthenticationProviderRegistry.ts';
import { TrustedExtensions } from './TrustedExtensions.ts';

const [one, two] = ['one', 'two'].map(name => ({ id: `acme.${name}`, label: name }));
if (!one || !two) throw new Error('Two extensions are needed');

/** A service with which one signs in as `ada`, later as `bob`, and a user who presses the buttons that the test names. */
async function setUp(...answers: (string | undefined)[]) {
  const apiSender = new RecordingApiSender();
  const configuration = await createTestConfigurationRegistry({ apiSender });
  const trusted = new TrustedExtensions(configuration);
  trusted.init();
  const questions: MessageBoxOptions[] = [];
  const showMessageBox = async (question: MessageBoxOptions) => {
    questions.push(question);
    // Once the answers are used up this is undefined, as if the user had closed the question.
    return { response: answers.shift() };
  };
  const registry = new AuthenticationProviderRegistry(apiSender, { showMessageBox }, trusted);

  const changes = new EventEmitter<object>();
  let sessions: AuthenticationSession[] = [];
  // The labels become `a*d*a` and `b*o*b`, so that a question shows whether characters with a
  // meaning in Markdown are escaped.
  const accounts = ['ada', 'bob'].map(id => ({ id, label: [...id].join('*') }));
  const registration = registry.registerAuthenticationProvider('id', 'Acme', {
    onDidChangeSessions: changes.event,
    getSessions: async () => sessions,
    createSession: async scopes => {
      // A refused sign-in uses up no account: the first that succeeds is still `ada`, the next
      // `bob`, and after that there is none.
      const account = scopes.includes('refused') ? undefined : accounts.shift();
      if (!account) return undefined;
      // The id is the number of sessions so far, so after `0` has been removed the next session is
      // `0` again.
      const session = { id: String(sessions.length), accessToken: '', account, scopes };
      sessions = [...sessions, session];
      // Fired after the list has changed, so that a listener that asks for the sessions at once
      // finds the new one.
      changes.fire({});
      return session;
    },
    removeSession: async id => {
      sessions = sessions.filter(session => session.id !== id);
    },
  });
  // Looks at the provider that was registered first, which is `id` in these tests.
  const requests = async () => (await registry.getAuthenticationProvidersInfo())[0]?.sessionRequests;
  return { registry, registration, questions, requests, apiSender, configuration };
}

test('an extension waits for the user to sign in, and may use the account then', async () => {
  // In order: `two` is denied, then allowed; signing out is cancelled, then confirmed; `two` may
  // sign in twice, first with the refused scope, then as `bob`.
  const { registry, questions, requests, apiSender } = await setUp(
    ...['Deny', 'Allow', 'Cancel', 'Sign Out', 'Allow', 'Allow'],
  );
  // The first two ask for the same scopes in another order and share one request with sorted
  // scopes, so three calls leave two requests.
  for (const scopes of [['b', 'a'], ['a', 'b'], ['refused']]) {
    expect(await registry.getSession(one, 'id', scopes)).toBeUndefined();
  }
  expect(await requests()).toMatchObject([
    { id: 'id:acme.one:signIn0', scopes: ['a', 'b'], extensionLabel: 'one' },
    { id: 'id:acme.one:signIn1', scopes: ['refused'] },
  ]);
  await registry.executeSessionRequest('id:acme.one:signIn1');
  // A sign-in that gave no session leaves both requests waiting.
  expect(await requests()).toHaveLength(2);
  const changed = vi.fn();
  registry.onDidChangeSessions(changed);
  await registry.executeSessionRequest('id:acme.one:signIn0');
  expect(changed).toHaveBeenCalledExactlyOnceWith({ provider: { id: 'id', label: 'Acme' } });
  // The request for `refused` is gone too, although only the other one was carried out.
  expect(await requests()).toEqual([]);
  expect(await registry.getSession(one, 'id', ['a', 'b'])).toMatchObject({ account: { id: 'ada' } });

  // Others have to ask, and a refusal holds for once.
  expect(await registry.getSession(two, 'id', [], { silent: true })).toBeUndefined();
  expect(await registry.getSession(two, 'id', [])).toBeUndefined();
  expect(await registry.getSession(two, 'id', [])).toBeDefined();
  expect(questions).toHaveLength(2);
  expect(questions[0]?.message).toBe("The extension 'two' wants to access the Acme account 'a\\*d\\*a'.");

  await registry.signOut('id', '0');
  // The first answer to signing out was `Cancel`, so the session is still there.
  expect(await registry.getSession(one, 'id', [], { silent: true })).toBeDefined();
  await registry.signOut('id', '0');
  // The fourth question, after two about access and the cancelled one. It names both extensions,
  // as both may use the account by now.
  expect(questions[3]?.message).toContain('- one\n- two\n\nSign out from these extensions?');
  expect(await registry.getSession(one, 'id', [], { silent: true })).toBeUndefined();
  expect(apiSender.dataOf('authentication-provider-update')).toContainEqual({ id: 'id' });

  // Who may use one account gets nothing of another.
  const options = { createIfNone: true };
  // The user agrees, but the service gives no session for this scope.
  expect(await registry.getSession(two, 'id', ['refused'], options)).toBeUndefined();
  expect(await registry.getSession(two, 'id', [], options)).toMatchObject({ account: { id: 'bob' } });
  // `bob` was allowed to `two` alone, so `one` gets nothing, and being silent it doesn't ask.
  expect(await registry.getSession(one, 'id', [], { silent: true })).toBeUndefined();
});

test('signing in takes back what the extension waited for, with this provider alone', async () => {
  const { registry, requests } = await setUp(undefined, 'Allow');
  // No provider has this id yet. The request is kept and shows up below, once `other` is
  // registered.
  await registry.getSession(one, 'other', ['x']);
  await registry.getSession(one, 'id', ['x']);
  const options = { createIfNone: true };
  // The first question is closed without an answer: no session, and the request for `x` goes on
  // waiting.
  expect(await registry.getSession(one, 'id', [], options)).toBeUndefined();
  expect(await requests()).toHaveLength(1);
  expect(await registry.getSession(one, 'id', [], options)).toBeDefined();
  await registry.removeSession('id', '0');
  // The request doesn't come back when the session that has settled it is removed.
  expect(await requests()).toEqual([]);
  // The other provider comes later.
  const other = {
    onDidChangeSessions: new EventEmitter<object>().event,
    getSessions: () => Promise.reject(new Error('offline')),
    createSession: () => Promise.reject(new Error('offline')),
    removeSession: async () => {},
  };
  const incomplete = { ...other };
  // Removes the event in a way that the type checker accepts.
  Reflect.deleteProperty(incomplete, 'onDidChangeSessions');
  // A failed registration doesn't occupy the id, as the next line registers a complete provider
  // under it.
  expect(() => registry.registerAuthenticationProvider('other', 'Other', incomplete)).toThrow();
  registry.registerAuthenticationProvider('other', 'Other', other);
  registry.registerAuthenticationProvider('silent', 'Silent', {
    onDidChangeSessions: new EventEmitter<object>().event,
    // Never settles; the list of providers has to come all the same, with no accounts for this
    // one.
    getSessions: () => new Promise(() => {}),
    createSession: () => new Promise(() => {}),
    removeSession: async () => {},
  });
  const failure = vi.spyOn(console, 'error').mockReturnValue();
  expect(await registry.getAuthenticationProvidersInfo()).toMatchObject([
    { id: 'id' },
    { id: 'other', accounts: [], sessionRequests: [{ extensionId: 'acme.one' }] },
    { id: 'silent', accounts: [] },
  ]);
  failure.mockRestore();
});

test('refuses what makes no sense, and starts anew where the stored answers are damaged', async () => {
  const { registry, registration, configuration } = await setUp('Allow');
  const failure = vi.spyOn(console, 'error').mockReturnValue();
  // A plain text where the answers for an account are expected.
  await configuration.getConfiguration('authentication').update('trustedExtensions', { 'id:ada': 'all' });
  expect(await registry.getSession(one, 'id', [], { createIfNone: true })).toBeDefined();
  // Needs no question, so the answer just given was stored in spite of the damaged value.
  expect(await registry.getSession(one, 'id', [], { silent: true })).toBeDefined();
  failure.mockRestore();

  const contradiction = registry.getSession(one, 'id', [], { createIfNone: true, silent: true });
  await expect(contradiction).rejects.toThrow('Invalid combination of options');
  // `Object` returns `any`, which lets an option through that the types don't know.
  const unsupported = registry.getSession(one, 'id', [], Object({ forceNewSession: true }));
  await expect(unsupported).rejects.toThrow('Please remove forceNewSession option');
  registration.dispose();
  // With `createIfNone` a missing provider is an error, whereas a plain call leaves a request for
  // it.
  const missing = registry.getSession(one, 'id', [], { createIfNone: true });
  await expect(missing).rejects.toThrow('Requested authentication provider id is not installed.');
});
