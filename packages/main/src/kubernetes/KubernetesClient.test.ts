/*
 * Runs the Kubernetes client against test clusters and a kubeconfig file on disk. Things are
 * changed from three sides, through the client, in the file and in the clusters, and the tests
 * check what the other sides show. What the client does of its own accord, such as following the
 * file or reconnecting, offers no call to await and is polled with `eventually`; a fixed pause
 * stands where nothing is supposed to happen. Which cluster was written to is read from the
 * requests that each one recorded.
 */
import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { lstat, readFile, rename, rm, symlink, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { connect } from 'node:net';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { inspect, promisify } from 'node:util';
import { Uri } from '@velkor-desktop/core-api/uri';
import { ClusterFailure } from '@velkor-desktop/testing/cluster/ClusterFailure';
import type { TestCluster } from '@velkor-desktop/testing/cluster/TestCluster';
import { eventually } from '@velkor-desktop/testing/eventually';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, test, vi } from 'vitest';
import { parse, stringify } from 'yaml';
import { createTestKubernetesClient } from '../testing/cluster/createTestKubernetesClient.ts';
import { letTimePass } from '../testing/letTimePass.ts';

/**
 * Looked up while the file loads, because `skipIf` needs the answer when the test is declared.
 */
const hasKubectl = (process.env.PATH ?? '').split(':').some(folder => existsSync(join(folder, 'kubectl')));

/**
 * The container is called main, the name by which the tests below ask for logs and shells.
 */
const pod = (name: string, namespace: string) => ({
  apiVersion: 'v1',
  kind: 'Pod',
  metadata: { name, namespace },
  spec: { containers: [{ name: 'main', image: 'one' }] },
});

/**
 * Access reviews are left out although they aren't GET requests: they ask what the user may do and
 * change nothing.
 */
const changesOf = ({ requests }: TestCluster): string[] =>
  requests
    .filter(({ method, path }) => method !== 'GET' && !path.endsWith('/selfsubjectaccessreviews'))
    .map(({ method, path }) => `${method} ${path}`);

test('what is deleted right after a switch to a slow cluster is deleted there, once', async () => {
  const { client, clusters } = await createTestKubernetesClient({
    a: { namespace: 'prod' },
    b: { namespace: 'dev' },
  });
  clusters.a.put(pod('web', 'prod'));
  // Both clusters have a pod of this name, so a delete sent to the wrong one would find something
  // to remove. The uid is that of the pod in b.
  const { uid } = clusters.b.put(pod('web', 'dev')).metadata;
  // Holds back each answer of b for 1.5 seconds, so that what the client asks there on the switch
  // can still be open when the delete is called. A delete that was repeated would show as a second
  // entry in the list below.
  clusters.b.beforeAnswer = () => sleep(1500);

  await client.setContext('b');
  await client.resources.delete('pods', 'web', { contextName: 'b', namespace: 'dev' }, uid);
  expect(changesOf(clusters.a)).toEqual([]);
  expect(changesOf(clusters.b)).toEqual(['DELETE /api/v1/namespaces/dev/pods/web']);
});

test('a job takes its pods along when it is deleted', async () => {
  const { client, clusters } = await createTestKubernetesClient({ a: {} });
  const { metadata } = clusters.a.put({ apiVersion: 'batch/v1', kind: 'Job', metadata: { name: 'load' } });
  // Kubernetes recognises an owner by its uid, so the reference needs the one that the cluster
  // gave to this job.
  const ownerReferences = [{ apiVersion: 'batch/v1', kind: 'Job', name: 'load', uid: metadata.uid }];
  const own = pod('load-x', 'default');
  clusters.a.put({ ...own, metadata: { ...own.metadata, ownerReferences } });
  await client.resources.delete('jobs', 'load', { contextName: 'a', namespace: 'default' }, metadata.uid);
  // Polled, since dependants may go only after the delete of their owner has been answered.
  await eventually(() => expect(clusters.a.list('pods')).toEqual([]));
  // Somebody else was faster: what is wanted is so.
  await client.resources.delete('jobs', 'load', { contextName: 'a', namespace: 'default' }, metadata.uid);
});

test('what was shown elsewhere is left alone, and what is created there arrives there', async () => {
  const { client, clusters } = await createTestKubernetesClient({ a: { namespace: 'prod' }, b: {} });
  clusters.b.put(pod('web', 'default'));
  const scope = { contextName: 'a', namespace: 'prod' };
  await client.setContext('b');
  // The first five name context a while b is current. The last names b, but with a namespace that
  // isn't the current one, so comparing the context alone would let it through. They are functions
  // so that none starts before its turn.
  const acts = [
    () => client.resources.delete('pods', 'web', scope, 'x'),
    () => client.restarts.restartPod('web', scope, 'x'),
    () => client.logs.readPodLog('web', 'main', scope, () => {}, new AbortController().signal),
    async () => client.shells.open('web', 'main', scope, { onData() {}, onError() {}, onEnd() {} }),
    () =>
      client.portForwardService.createPortForward(
        { name: 'web', namespace: 'prod', kind: 'pod', forward: { localPort: 50_000, remotePort: 80 } },
        scope,
      ),
    () => client.resources.delete('pods', 'web', { contextName: 'b', namespace: 'prod' }, 'x'),
  ];
  for (const act of acts) await expect(act()).rejects.toThrow('is the current one');
  // The rest of a deployment follows its beginning.
  await client.resources.create('pods', 'a', 'prod', pod('new', 'prod'));
  // Read from context a by name, although b is current: creating goes by the context it is given,
  // unlike the acts above.
  expect((await client.resources.read('pods', 'new', 'prod', 'a')).metadata?.name).toBe('new');
  expect(changesOf(clusters.b)).toEqual([]);
});

test('the kubeconfig stays a link to a file with its own rights, and its other changes are kept', async () => {
  const { client, kubeconfig } = await createTestKubernetesClient({ a: {}, b: {} });
  const target = `${kubeconfig}.real`;
  // The file moves away and a link takes its path. Saving by renaming a new file onto that path
  // would replace the link, which `lstat` would show, as it doesn't follow links.
  await rename(kubeconfig, target);
  await symlink(target, kubeconfig);
  // Written by another program a moment ago: nobody has heard of it yet.
  await writeFile(target, `# mine\n${await readFile(target, 'utf-8')}extensions: [ own ]\n`, { mode: 0o640 });
  const before = await readFile(target, 'utf-8');

  // Started together on purpose: if both read the same text before either wrote, the later write
  // would lose the other's change.
  await Promise.all([client.setContext('b'), client.duplicateContext('a')]);
  expect((await lstat(kubeconfig)).isSymbolicLink()).toBe(true);
  // The mask leaves the permission bits, as `mode` also holds the type of the file.
  expect((await lstat(target)).mode & 0o777).toBe(0o600);
  const after = await readFile(target, 'utf-8');
  // Cuts out the entry a-1 that the duplication added, with its lines indented by four spaces. The
  // rest must equal the old text except for the current context, so the comment and the unknown
  // key have to survive literally.
  expect(after.replace(/ {2}- name: a-1\n(?: {4}.*\n)+/, '')).toBe(
    before.replace('current-context: a', 'current-context: b'),
  );
  expect(client.current.kubeconfig.contexts.map(({ name }) => name)).toEqual(['a', 'b', 'a-1']);

  // An unclosed list can't be parsed, so a change has nothing to build on; it must fail and leave
  // the text as the user has it.
  await writeFile(target, 'contexts: [');
  await expect(client.setContext('a')).rejects.toThrow("can't be changed");
  expect(await readFile(target, 'utf-8')).toBe('contexts: [');
});

test('a cluster that only the proxy reaches is found, by its login program, too', async () => {
  const asked: (string | undefined)[] = [];
  // A small CONNECT proxy: it notes the host it was asked for, then joins the connection to the
  // test cluster whatever that host was. So a made-up server name works, but only by way of the
  // proxy.
  const server = createServer().on('connect', ({ url }, socket) => {
    asked.push(url);
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    const { port } = new URL(clusters.a.url);
    socket
      .pipe(connect(Number(port), 'localhost'))
      .on('error', () => {})
      .pipe(socket)
      .on('error', () => {});
  });
  const httpsProxy = `http://localhost:${await listen(server)}`;
  const { client, clusters, kubeconfig } = await createTestKubernetesClient({ a: {} }, {}, { httpsProxy });
  clusters.a.expireToken(httpsProxy);
  const content = parse(await readFile(kubeconfig, 'utf-8'));
  // The cluster's address is now a name that only the proxy can make sense of. The TLS server name
  // has the certificate checked against localhost instead of cluster.test.
  Object.assign(content.clusters[0].cluster, {
    server: 'https://cluster.test',
    'tls-server-name': 'localhost',
  });
  // Prints the value of HTTPS_PROXY as the token, so the token tells whether the login program was
  // given the proxy. The inner single quotes end the quoted text around the variable, as the shell
  // wouldn't expand it otherwise.
  const script = `echo '{"status":{"token":"'$HTTPS_PROXY'"}}'`;
  content.users[0].user = { exec: { command: 'sh', args: ['-c', script] } };
  await writeFile(kubeconfig, stringify(content));
  await eventually(() => {
    expect(client.getContextsHealths()).toMatchObject([{ reachable: true }]);
    // A set, because the number of connections doesn't matter, only that no other host was asked
    // for. The port is 443 as the address names none.
    expect(new Set(asked)).toEqual(new Set(['cluster.test:443']));
  });
});

test('reads a kubeconfig as PowerShell writes it', async () => {
  const { client, kubeconfig } = await createTestKubernetesClient({ a: {}, b: {} });
  const text = await readFile(kubeconfig, 'utf-8');
  await writeFile(kubeconfig, `\uFEFF${text.replace('current-context: a', 'current-context: b')}`, 'utf16le');
  await eventually(() => expect(client.current.name).toBe('b'));
  await client.setContext('a');
  // Going back to a restores the very first text, now read as UTF-8: the client's write keeps
  // neither the mark nor the other encoding.
  expect(await readFile(kubeconfig, 'utf-8')).toBe(text);
});

test('follows the file when it changes, goes and comes back', async () => {
  const { client, kubeconfig, apiSender } = await createTestKubernetesClient({
    a: { namespace: 'prod' },
    b: {},
  });
  const text = await readFile(kubeconfig, 'utf-8');
  await client.setCurrentNamespace('dev');
  // A login that is written there doesn't undo the choice.
  await writeFile(kubeconfig, `${text}# changed\n`);
  // The namespace is to stay as it is, so there is nothing to poll for; the pause gives the client
  // time to notice the change.
  await sleep(300);
  expect(client.current.namespace).toBe('dev');

  await writeFile(kubeconfig, text.replace('current-context: a', 'current-context: b'));
  // The choice of dev belonged to context a. With b current it no longer counts, and as b sets no
  // namespace, default applies.
  await eventually(() => expect([client.current.name, client.current.namespace]).toEqual(['b', 'default']));
  await rm(kubeconfig);
  await eventually(() =>
    expect([client.current.name, client.current.namespace]).toEqual([undefined, undefined]),
  );
  await expect(
    client.resources.delete('pods', 'web', { contextName: 'b', namespace: 'default' }, 'x'),
  ).rejects.toThrow('no active namespace');
  await writeFile(kubeconfig, text);
  // The namespace is prod, as the file says, and not dev: the earlier choice doesn't come back
  // with the file.
  await eventually(() => expect(client.current.namespace).toBe('prod'));
  await eventually(() => expect(apiSender.dataOf('kubernetes-context-update').length).toBeGreaterThan(3));
});

test.skipIf(!hasKubectl)('kubectl and the application change the same file', async () => {
  const { client, clusters, kubeconfig } = await createTestKubernetesClient({
    a: {},
    b: { namespace: 'dev' },
  });
  const kubectl = async (...args: string[]) =>
    (await promisify(execFile)('kubectl', ['--kubeconfig', kubeconfig, ...args])).stdout.trim();
  clusters.b.put(pod('web', 'dev'));
  await client.duplicateContext('b');
  // The duplicate of b was named b-1; here it becomes copy, the name used from now on.
  await client.updateContext('b-1', 'copy', 'dev', 'b', 'b');
  await client.setContext('copy');
  await client.deleteContext('a');
  expect(await kubectl('config', 'get-contexts', '-o', 'name')).toBe('b\ncopy');
  // kubectl is told neither context nor namespace, so it finds the pod only if the file's current
  // context, copy, leads to cluster b and namespace dev.
  expect(await kubectl('get', 'pods', '-o', 'name')).toBe('pod/web');

  await kubectl('config', 'set-context', 'copy', '--namespace', 'other');
  await eventually(() => expect(client.current.namespace).toBe('other'));
  await kubectl('config', 'use-context', 'b');
  // Only copy was given the namespace other, so b still shows its own dev.
  await eventually(() => expect([client.current.name, client.current.namespace]).toEqual(['b', 'dev']));
});

test('another file replaces all contexts, also when it can’t be read', async () => {
  const { client, kubeconfig, configurationRegistry } = await createTestKubernetesClient({ a: {} });
  const text = await readFile(kubeconfig, 'utf-8');
  // Entries named a become z, so the names tell which of the files was loaded.
  await writeFile(`${kubeconfig}-2`, text.replaceAll('name: a', 'name: z'));
  const choose = (path: unknown) =>
    configurationRegistry.updateConfigurationValue('kubernetes.Kubeconfig', path);
  const names = () => client.current.kubeconfig.contexts.map(({ name }) => name);
  await choose(`${kubeconfig}-2`);
  await eventually(() => expect(names()).toEqual(['z']));
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await writeFile(`${kubeconfig}-3`, 'users: [{ user: { token: secret } }]\ncontexts: [');
  await choose(`${kubeconfig}-3`);
  await eventually(() => expect(names()).toEqual([]));
  expect(inspect(log.mock.calls)).toContain('loading kubeconfig');
  // A YAML parser may quote the source near an error, here the line with the token, so the log is
  // searched for it. `inspect` also shows the message of an error among the arguments.
  expect(inspect(log.mock.calls)).not.toContain('secret');
  // Neither a blank text nor a number is a path, and both lead back to the first file. Choosing
  // the second file after each makes sure that the next round has something to change.
  for (const none of [' ', 5]) {
    await choose(none);
    await eventually(() => expect(names()).toEqual(['a']));
    await choose(`${kubeconfig}-2`);
    await eventually(() => expect(names()).toEqual(['z']));
  }

  const events: string[] = [];
  client.onDidUpdateKubeconfig(({ type, location }) => events.push(`${type} ${location.fsPath}`));
  await choose(`${kubeconfig}-none`);
  await eventually(() => expect(events).toEqual([`DELETE ${kubeconfig}-none`]));
  expect(names()).toEqual([]);
  await client.setKubeconfig(Uri.file(kubeconfig));
  // Stricter than the setting: a missing file is refused here and the one before stays in use,
  // whereas choosing it in the settings emptied the contexts.
  await expect(client.setKubeconfig(Uri.file(`${kubeconfig}-none`))).rejects.toThrow('no kubeconfig at');
  expect(names()).toEqual(['a']);

  const emptied = await createTestKubernetesClient({ a: {} }, { 'kubernetes.Kubeconfig': '' });
  expect(emptied.client.getKubeconfig().fsPath).toBe(emptied.kubeconfig);
});

test('where there are projects and no namespace is set, the first project is current', async () => {
  const { client, clusters } = await createTestKubernetesClient({ a: { namespace: 'prod' }, b: {} });
  clusters.b.put({ apiVersion: 'project.harvik.example/v1', kind: 'Project', metadata: { name: 'mine' } });
  await client.setContext('b');
  // Right after the switch the cluster's projects aren't known yet, so default stands in until
  // they are.
  expect(client.current.namespace).toBe('default');
  await eventually(() => expect(client.current.namespace).toBe('mine'));

  await clusters.b.disconnect();
  // Leaving b and returning makes the client start over with a cluster that doesn't answer. The
  // project known from before must not be shown then, so default is expected again.
  await client.setContext('a');
  await client.setContext('b');
  await eventually(() => expect(client.getContextsHealths()).toMatchObject([{ errorMessage: /./ }]));
  expect(client.current.namespace).toBe('default');
  // No further switch follows: the client has to notice by itself that the cluster is back and
  // then look for projects.
  await clusters.b.connect();
  await eventually(() => expect(client.current.namespace).toBe('mine'));

  // Something before a cluster can answer while that is down.
  clusters.b.beforeAnswer = () => {
    throw new ClusterFailure(503, 'ServiceUnavailable', 'no server is there');
  };
  await client.setContext('a');
  await client.setContext('b');
  await eventually(() => expect(client.getContextsHealths()).toMatchObject([{ errorMessage: /./ }]));
  // The cluster answers normally again. After a 503, as after a lost connection, the client must
  // ask for the projects once more unprompted.
  clusters.b.beforeAnswer = () => undefined;
  await eventually(() => expect(client.current.namespace).toBe('mine'));
});

test('an extension that brings a dashboard replaces the monitoring until it stops; the settings choose the next', async () => {
  const { client, features, configurationRegistry, apiSender } = await createTestKubernetesClient({ a: {} });
  await eventually(() => expect(client.getContextsHealths()).toMatchObject([{ reachable: true }]));
  // Counts the healths at the moment of each notice. A last count of 0 shows that they were gone
  // already when the pages were told, so nobody reads old ones.
  const toldHealths: number[] = [];
  apiSender.receive('kubernetes-contexts-healths', () =>
    toldHealths.push(client.getContextsHealths().length),
  );
  const isInternal = () => configurationRegistry.getConfiguration('kubernetes').get('useInternalKubernetes');
  expect(isInternal()).toBe(true);
  const feature = features.registerFeatures('acme.dashboard', ['kubernetes-dashboard']);
  await eventually(() => expect(isInternal()).toBe(false));
  expect(client.contextsStates).toBeUndefined();
  expect(toldHealths.at(-1)).toBe(0);
  // Changed while the extension is in charge, so it can show only in the monitoring that starts
  // after the dispose, which is then read through `contextsStates`.
  await configurationRegistry.updateConfigurationValue('kubernetes.statesExperimental', false);
  feature.dispose();
  await eventually(() => expect(isInternal()).toBe(true));
  await eventually(() =>
    expect(client.contextsStates?.getCurrentContextGeneralState()).toMatchObject({ reachable: true }),
  );
});

test('what goes on by itself has nobody log in again after that was left unanswered, but the next action does', async () => {
  const { client, clusters, kubeconfig } = await createTestKubernetesClient({ a: {} });
  clusters.a.put(pod('web', 'default'));
  const runs = join(dirname(kubeconfig), 'runs');
  // The login script adds one character per failed run, so the length of the file is the number of
  // those runs; no file counts as 0.
  const countRuns = async () => (await readFile(runs, 'utf-8').catch(() => '')).length;
  // The token is valid for the cluster but declared as long expired, so the client can't go on
  // using it and has to run the login program again.
  const status = { token: clusters.a.token, expirationTimestamp: '2020-01-01T00:00:00Z' };
  // The file `runs` is the switch: as long as it is missing, the script prints a credential; once
  // it exists, each run adds an x and fails, like a login that nobody answers.
  const script = `[ -e '${runs}' ] && { printf x >>'${runs}'; exit 1; }; echo '${JSON.stringify({ status })}'`;
  const content = parse(await readFile(kubeconfig, 'utf-8'));
  content.users[0].user = { exec: { command: 'sh', args: ['-c', script] } };
  await writeFile(kubeconfig, stringify(content));
  await client.refresh();
  const scope = { contextName: 'a', namespace: 'default' };
  await client.logs.readPodLog('web', 'main', scope, () => {}, new AbortController().signal);
  const health = () => client.getContextsHealths()[0];
  await eventually(() => expect(health()).toMatchObject({ reachable: true }));

  vi.spyOn(console, 'error').mockReturnValue();
  letTimePass(61_000);
  // From here on logging in fails. The file is created empty, so the count starts at 0.
  await writeFile(runs, '');
  // Forces the client to connect again on its own, which is the one attempt at logging in that the
  // background gets.
  clusters.a.cutConnections();
  await eventually(() => expect(health()?.errorMessage).toContain('asked again'));
  // Leaves time for further attempts in the background; any that ran the program would raise the
  // count checked below.
  await sleep(3500);
  // As pages do all the time while they wait for a pod.
  await expect(client.resources.read('pods', 'web', 'default')).rejects.toThrow('Unable to log in');
  // As an open terminal does.
  const viewer = { onData: () => {}, onError: () => {}, onEnd: () => {} };
  await expect(client.shells.open('web', 'main', scope, viewer)).rejects.toThrow('You are asked again');
  // The one run is that after the cut. Neither the pause nor the read nor the shell has started
  // the program again.
  expect(await countRuns()).toBe(1);
  // Asking for past logs counts as an action of the user, so it runs the program despite the
  // earlier failure: from 1 to 2, and the next log request makes it 3.
  await expect(client.logs.readPast('web', 'main', scope)).rejects.toThrow('Unable to log in');
  expect(await countRuns()).toBe(2);
  const { signal } = new AbortController();
  await expect(client.logs.readPodLog('web', 'main', scope, () => {}, signal)).rejects.toThrow('Unable to');
  expect(await countRuns()).toBe(3);
  // Without the file the script prints its credential again, as if the user now completed the
  // login.
  await rm(runs);
  await client.logs.readPast('web', 'main', scope);
  // The successful login of that one action also gets the monitoring going again, which had
  // stopped asking.
  await eventually(() => expect(health()).toMatchObject({ reachable: true, offline: false }));
});
