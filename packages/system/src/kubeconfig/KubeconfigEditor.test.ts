/*
 * Each test gives a kubeconfig as text to a new editor, makes one or more changes and looks at the
 * text that comes out. The point is mostly what stays: comments, quotes, spacing and the style of
 * each entry. `edit` does the round trip, and `compare` reduces two texts to the lines that
 * differ. The last tests are about what is refused, and about a text that can't be read.
 */
import { expect, test } from 'vitest';
import { KubeconfigEditor } from './KubeconfigEditor.ts';

/**
 * Mixes block and brace style, quotes, comments and uneven spaces, so that writing it all anew
 * would show. The tests rely on who uses what: cluster `two` and user `admin` belong to `prod`
 * alone, while `dev` and `dev-1` share cluster `one` and user `dev`. The name `dev-1` is taken on
 * purpose for the test of copies.
 */
const BLOCK = `# Made by hand
apiVersion: v1
kind: Config
preferences: { colors: true }
clusters:
  # Shared
  - cluster: {server: "https://one:6443", certificate-authority-data: QUJD}
    name: one
  - name: 'two'
    cluster:
      server: https://two:6443
      x-own: [1,  2]
contexts:
  # production
  - name: "prod"   # careful
    context:
      namespace: shop
      cluster: two
      user: admin

  - context: { cluster: one, user: dev }
    name: dev
  - context:
      cluster: one
      user: dev
      extensions:
      - {name: made-by, extension: hand}
    name: dev-1
current-context: prod
users:
  - name: admin
    user: {token: secret}
  - name: dev
    user:
      as: someone
      exec: {command: login, args: [ a , b ]}`;

/** For `kubectl` the last two names are a boolean and a number without their quotes. */
const ODD = `contexts:
  - name: 123
    context: {cluster: c}
  - name: "no"
    context: {cluster: c}
  - name: '1_000'
    context: {cluster: c}
current-context: x
`;

/**
 * Both contexts use cluster `c`, but only `a` has user `u`. Deleting `a` must therefore empty the
 * users and keep the cluster.
 */
const JSON_TEXT =
  '{"contexts": [{"name": "a", "context": {"cluster": "c", "user": "u"}}, {"name": "b", "context": {"cluster": "c"}}],' +
  ' "users": [{"name": "u"}], "clusters": [{"name": "c"}], "current-context": "a"}';

/**
 * The context of `b` is an alias of what is written out in `a`. Without `a`, the alias would refer
 * to nothing.
 */
const REPEATED = `clusters: [{name: one, cluster: {server: "https://one"}}]
contexts:
- {name: a, context: &shared {cluster: one, user: me}}
- {name: b, context: *shared}
`;

/** What is only in one of the texts: lines of the first with a minus, of the second with a plus. */
function compare(before: string, after: string): string[] {
  // Lines are compared by their content, not their place: a line that has only moved, or that
  // still occurs elsewhere, isn't reported. Removed lines come first, then added ones, each in the
  // order of their text.
  const [old, now] = [before.split('\n'), after.split('\n')];
  return [
    ...old.filter(line => !now.includes(line)).map(line => `-${line}`),
    ...now.filter(line => !old.includes(line)).map(line => `+${line}`),
  ];
}

function edit(text: string, change: (editor: KubeconfigEditor) => unknown): string {
  const editor = new KubeconfigEditor(text);
  change(editor);
  return editor.toString();
}

/**
 * The first name picks the context, and a `name` among the fields renames it. What the fields
 * leave out gets the defaults here, so a change to `prod` has to repeat cluster `two` and user
 * `admin`, or these would change as well.
 */
const update = (name: string, fields: object) => (editor: KubeconfigEditor) =>
  editor.updateContext(name, { name, namespace: '', cluster: 'one', user: 'dev', ...fields });

// Each row has a title, a change and the complete list of differing lines. An added namespace
// follows the style around it: quoted between braces, plain on a line of its own. Deleting `prod`
// also takes cluster `two` and user `admin`, but the comment `# production` isn't listed and so
// has to stay.
test.each<[string, (editor: KubeconfigEditor) => unknown, string[]]>([
  [
    'switches',
    editor => editor.setCurrentContext('dev'),
    ['-current-context: prod', '+current-context: dev'],
  ],
  [
    'renames the current context, in its quotes',
    update('prod', { name: 'live', cluster: 'two', user: 'admin', namespace: 'shop' }),
    [
      '-  - name: "prod"   # careful',
      '-current-context: prod',
      '+  - name: "live"   # careful',
      '+current-context: live',
    ],
  ],
  ['takes the namespace away', update('prod', { cluster: 'two', user: 'admin' }), ['-      namespace: shop']],
  [
    'adds a namespace between braces',
    update('dev', { namespace: 'a' }),
    [
      '-  - context: { cluster: one, user: dev }',
      '+  - context: { cluster: one, user: dev, namespace: "a" }',
    ],
  ],
  ['adds a namespace on a line of its own', update('dev-1', { namespace: 'a' }), ['+      namespace: a']],
  [
    'deletes a context with what only it used',
    editor => editor.deleteContext('prod'),
    [
      "-  - name: 'two'",
      '-    cluster:',
      '-      server: https://two:6443',
      '-      x-own: [1,  2]',
      '-  - name: "prod"   # careful',
      '-    context:',
      '-      namespace: shop',
      '-      cluster: two',
      '-      user: admin',
      '-current-context: prod',
      '-  - name: admin',
      '-    user: {token: secret}',
      '+current-context: ""',
    ],
  ],
])('%s and leaves all else as it is', (_what, change, difference) => {
  expect(compare(BLOCK, edit(BLOCK, change))).toEqual(difference);
});

// In the text `123` has no quotes, yet it must be found by the string. Written as the current
// context, all three names need quotes, since YAML 1.1 reads them as numbers or a boolean.
test.each([
  ['123', '"123"'],
  ['no', '"no"'],
  ['1_000', '"1_000"'],
])('switches to a context named %s, also for other programs', (name, written) => {
  // Only the last line of the text contains `context: x`, so the contexts themselves are expected
  // unchanged.
  expect(edit(ODD, editor => editor.setCurrentContext(name))).toBe(
    ODD.replace('context: x', `context: ${written}`),
  );
});

// `dev-1` exists, so the copy of `dev` becomes `dev-2`. It goes behind `dev-1`, the last context,
// and not next to its original, and keeps the braces and the order of the keys.
test('a copy comes last, with all that the context has and the next free name', () => {
  const text = edit(BLOCK, editor => expect(editor.duplicateContext('dev')).toBe('dev-2'));
  expect(text).toBe(
    BLOCK.replace(
      'current-context:',
      '  - context: { cluster: one, user: dev }\n    name: dev-2\ncurrent-context:',
    ),
  );
});

// The file holds `old` for both tokens in each row. The new ones are written only where both
// former tokens match; one that differs is enough to leave the login alone.
test.each([
  [{ idToken: 'old', refreshToken: 'old' }, 'new'],
  [{ idToken: 'older', refreshToken: 'old' }, 'old'],
  // Another user of the same name.
  [{ idToken: 'old', refreshToken: 'other' }, 'old'],
])('a login that was renewed from the tokens %o leaves the token "%s"', (former, token) => {
  const users = (idToken: string, refreshToken: string) =>
    `users: [{name: dev, user: {auth-provider: {config: {id-token: "${idToken}", refresh-token: "${refreshToken}"}}}}]`;
  const renewed = { user: 'dev', former, idToken: 'new', refreshToken: 'new' };
  // Passing the same token twice demands that both are replaced together or neither is.
  expect(edit(users('old', 'old'), editor => editor.renewLogin(renewed))).toBe(users(token, token));
});

test('a kubeconfig in JSON stays JSON', () => {
  const text = edit(JSON_TEXT, editor => {
    editor.duplicateContext('b');
    editor.setCurrentContext('b');
  });
  // Parsing would already fail if an edit brought in YAML that isn't JSON, such as a name without
  // quotes.
  expect(JSON.parse(text)).toMatchObject({
    contexts: [{ name: 'a' }, { name: 'b' }, { name: 'b-1', context: { cluster: 'c' } }],
    'current-context': 'b',
  });
  expect(JSON.parse(edit(JSON_TEXT, editor => editor.deleteContext('a')))).toEqual({
    contexts: [{ name: 'b', context: { cluster: 'c' } }],
    users: [],
    clusters: [{ name: 'c' }],
    'current-context': '',
  });
});

test.each<[string, string, (editor: KubeconfigEditor) => unknown]>([
  ['Context name was not found in kube config', BLOCK, editor => editor.setCurrentContext('gone')],
  ['A context named "dev" exists already.', BLOCK, update('prod', { name: 'dev' })],
  ['Other entries of the kubeconfig refer to what would go', REPEATED, editor => editor.deleteContext('a')],
])('refuses: %s', (message, text, change) => {
  // A string given to `toThrow` need only be part of the message.
  expect(() => edit(text, change)).toThrow(message);
});

test('says where a mistake is, and nothing of what stands there', () => {
  const text = 'users:\n- {name: a, user: {token: secret}}\n  secret: "sec\\ret';
  expect(() => new KubeconfigEditor(text)).toThrow(/^It isn't valid YAML at line 3, column \d+\.$/);
});
