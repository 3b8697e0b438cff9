/*
 * Checks what becomes of a kubeconfig's text: `readKubeconfigYaml` parses it, and
 * `Kubeconfig.from` turns the result into usable entries, with paths taken from the file's folder.
 */
import { readKubeconfigYaml } from '@velkor-desktop/system/kubeconfig/kubeconfigYaml';
import { expect, test } from 'vitest';
import { Kubeconfig } from './Kubeconfig.ts';

// The key `tokenFile` stands twice on purpose: the last one counts.
test('reads what it can use, with files beside it, and leaves out what lacks something', () => {
  const { clusters, users, contexts, currentContext } = Kubeconfig.from(
    readKubeconfigYaml(`clusters:
- name: one
  cluster:
    server: "10.0.0.1:6443/"
    certificate-authority: ca.pem
    extensions:
    - {name: client.authentication.k8s.io/exec, extension: {port: 80, text: "80"}}
- {name: lost, cluster: {}}
users:
- {name: file, user: {token: old, tokenFile: /run/old, client-key: keys/mine, tokenFile: /run/token}}
- {name: own, user: {exec: {command: ./login, args: [a, 80], env: null}}}
- {name: found, user: {exec: {command: aws}}}
- {name: nobody}
contexts:
- {name: a, context: {cluster: one, user: file, namespace: ""}}
- {name: b}
- {name: 123, context: {cluster: one, namespace: ~}}
current-context: a`),
    '/home/me/.kube',
  );
  expect(clusters).toMatchObject([
    {
      name: 'one',
      server: 'https://10.0.0.1:6443',
      caFile: '/home/me/.kube/ca.pem',
      loginConfig: { port: 80, text: '80' },
    },
  ]);
  // `./login` is a path and gets the folder, while `aws` stays as it is. Arguments become text.
  expect(users).toMatchObject([
    {
      name: 'file',
      keyFile: '/home/me/.kube/keys/mine',
      tokenFile: '/run/token',
    },
    { name: 'own', exec: { command: '/home/me/.kube/login', args: ['a', '80'] } },
    { name: 'found', exec: { command: 'aws' } },
    { name: 'nobody' },
  ]);
  // A token file displaces the token beside it.
  expect(users[0]?.token).toBeUndefined();
  // `toEqual` ignores undefined properties, so the empty namespace has to be gone. `b` names no
  // cluster and is missing.
  expect([contexts, currentContext]).toEqual([
    [
      { name: 'a', cluster: 'one', user: 'file' },
      { name: '123', cluster: 'one', user: '' },
    ],
    'a',
  ]);
});

// Each `? ` opens a key within the one before, 300 deep.
test('refuses a file that would take for ever to read', () => {
  expect(() => readKubeconfigYaml('? '.repeat(300))).toThrow('a key is a list or a map');
});
