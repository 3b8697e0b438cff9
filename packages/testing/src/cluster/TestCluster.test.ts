/*
 * Checks a test cluster from outside, with kubectl where it is installed, with fetch and with the
 * Kubernetes client. `start` gives each test a cluster of its own, with helpers that send its
 * token, and has it disposed when the test is over. The tests mostly put objects straight into the
 * cluster and then compare what comes over the wire: lists and watches, patches, refusals, logs,
 * programs and forwarded ports.
 */
import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PassThrough } from 'node:stream';
import { promisify } from 'node:util';
import { Exec, KubeConfig, PortForward } from '@kubernetes/client-node';
import { Agent, fetch } from 'undici';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { createTemporaryFolder } from '../createTemporaryFolder.ts';
import { eventually } from '../eventually.ts';
import type { ClusterObject } from './ClusterObjects.ts';
import { HARVIK_KINDS } from './ResourceKind.ts';
import { TestCluster } from './TestCluster.ts';
import { writeKubeconfig } from './writeKubeconfig.ts';

const PODS = '/api/v1/namespaces/default/pods';

/**
 * The label is what the watch of the list test selects by.
 */
const pod = (name: string) => ({
  apiVersion: 'v1',
  kind: 'Pod',
  metadata: { name, labels: { app: 'web' } },
  spec: { containers: [{ name: 'main', image: 'one', env: [{ name: 'A', value: '1' }] }] },
});

async function start() {
  const cluster = await TestCluster.start({ kinds: HARVIK_KINDS });
  // The certificate is made for this cluster, so a client has to be given it as an authority
  // before it will connect.
  const dispatcher = new Agent({ connect: { ca: cluster.certificate } });
  onTestFinished(async () => {
    await dispatcher.destroy();
    await cluster.dispose();
  });
  const ask = async (method: string, path: string, body?: unknown, type = 'application/json') => {
    const headers = { authorization: `Bearer ${cluster.token}`, 'content-type': type };
    // `fetch` throws for a GET with a body, so null is sent when there is none.
    const options = { method, headers, dispatcher, body: body ? JSON.stringify(body) : null };
    const response = await fetch(`${cluster.url}${path}`, options);
    return { code: response.status, body: JSON.parse(await response.text()) };
  };
  /** What comes until the watch has told so many changes. */
  const watch = async (path: string, count: number) => {
    const headers = { authorization: `Bearer ${cluster.token}` };
    const response = await fetch(`${cluster.url}${path}`, { headers, dispatcher });
    const decoder = new TextDecoder();
    let text = '';
    for await (const chunk of response.body ?? []) {
      // A character can be split between two chunks; `stream` keeps its first bytes until the rest
      // arrives.
      text += decoder.decode(chunk, { stream: true });
      // Each change ends with a newline, so 3 changes split into 4 parts and the loop stops there.
      // Leaving it cancels the body, which also ends the watch in the cluster. When the cluster
      // ends the response first, the loop is over by itself.
      if (text.split('\n').length > count) break;
    }
    const changes: { type: string; object: ClusterObject & { code: number } }[] = text
      .trim()
      .split('\n')
      .map(line => JSON.parse(line));
    // The object of an ERROR is a Status without a name, so its code is shown: `ERROR 410`.
    return changes.map(({ type, object }) => `${type} ${object.metadata.name ?? object.code}`);
  };
  return { cluster, ask, watch };
}

/**
 * Splits PATH as Unix does. Without kubectl the test is skipped and doesn't fail.
 */
const hasKubectl = (process.env.PATH ?? '').split(':').some(folder => existsSync(join(folder, 'kubectl')));

test.skipIf(!hasKubectl)('kubectl works with it', async () => {
  const { cluster } = await start();
  const folder = await createTemporaryFolder();
  await writeKubeconfig(join(folder, 'config'), { test: { cluster, namespace: 'default' } });
  const kubectl = async (...args: string[]) => {
    // kubectl keeps on disk what it has learned about the kinds of a server. A cache in the test's
    // own folder keeps that apart from other clusters that had the same address.
    const program = [
      `--kubeconfig=${join(folder, 'config')}`,
      `--cache-dir=${join(folder, 'cache')}`,
      ...args,
    ];
    return (await promisify(execFile)('kubectl', program)).stdout.trim();
  };
  const apply = async (object: object) => {
    const file = join(folder, 'object.json');
    await writeFile(file, JSON.stringify(object));
    return kubectl('apply', `--filename=${file}`);
  };
  const withImage = (name: string, image: string) => {
    const { spec, ...others } = pod('web');
    return { ...others, spec: { containers: [{ ...spec.containers[0], name, image }] } };
  };
  const route = { apiVersion: 'route.harvik.example/v1', kind: 'Route', metadata: { name: 'web' } };

  expect(await apply(withImage('main', 'one'))).toBe('pod/web created');
  expect(await apply(withImage('main', 'two'))).toBe('pod/web configured');
  // A new image is accepted for an existing pod, another name for its container is not.
  await expect(apply(withImage('other', 'two'))).rejects.toThrow('pod updates may not change fields');
  await apply(route);
  // kubectl names a custom resource by its singular and its group, hence `route.route`.
  expect(await apply({ ...route, spec: { host: 'here' } })).toBe('route.route.harvik.example/web configured');

  const image = '-o=jsonpath={.items[*].spec.containers[*].image}';
  expect(await kubectl('get', 'po', image)).toBe('two');
  cluster.log('web', 'first');
  const log = kubectl('logs', '--follow', 'web');
  // Waits until the log has been asked for, so that the second line is printed while kubectl
  // follows and isn't simply part of what it finds.
  await eventually(() => expect(cluster.requests.at(-1)?.path).toBe(`${PODS}/web/log`));
  cluster.log('web', 'second');

  // Deleting the pod also ends the followed log; without that, `log` would never settle.
  expect(await kubectl('delete', 'pod', 'web')).toBe('pod "web" deleted');
  expect(cluster.list('pods')).toEqual([]);
  expect(await log).toBe('first\nsecond');
});

test('a list comes in parts, and a watch goes on from there', async () => {
  const { cluster, ask, watch } = await start();
  for (const name of ['a', 'b', 'c']) cluster.put(pod(name));
  const { body: first } = await ask('GET', `${PODS}?limit=2`);
  // Added between the two parts, `d` must not turn up in the second one.
  cluster.put(pod('d'));
  const { body: second } = await ask('GET', `${PODS}?limit=2&continue=${first.metadata.continue}`);
  const names = [...first.items, ...second.items].map(({ metadata }: ClusterObject) => metadata.name);
  expect(names).toEqual(['a', 'b', 'c']);

  // This is the version of the first part, from before `d` was put, so the watch has to tell of
  // `d` although it begins later.
  const path = `${PODS}?watch=true&labelSelector=app%3Dweb&resourceVersion=${second.metadata.resourceVersion}`;
  // Not awaited yet, because the changes it waits for are made below. Whether one is replayed or
  // told live makes no difference to the order.
  const changes = watch(path, 3);
  // Null removes the label in a merge patch. The pod `a` stays but no longer matches the selector,
  // which the watch tells as DELETED.
  await ask('PATCH', `${PODS}/a`, { metadata: { labels: { app: null } } }, 'application/merge-patch+json');
  cluster.remove('pods', 'd');
  expect(await changes).toEqual(['ADDED d', 'DELETED a', 'DELETED d']);

  // From here on the changes since the old version can't be had any more, so the same watch is
  // refused and a client would have to list anew.
  cluster.objects.expire();
  expect(await watch(path, 1)).toEqual(['ERROR 410']);
});

describe('patches', () => {
  const env = [{ name: 'B', value: '2' }];
  const container = { name: 'main', image: 'one', env: [{ name: 'A', value: '1' }] };
  const inTemplate = (...containers: object[]) => ({ spec: { template: { spec: { containers } } } });
  // The three types treat lists differently. A JSON patch names an item by its index. A merge
  // patch replaces the list as a whole, so it repeats the image, and the variable A is gone
  // because only B is sent. A strategic one finds containers and variables by name: it can leave
  // the image out, but has to delete A expressly.
  test.each([
    [
      'json',
      [{ op: 'replace', path: '/spec/template/spec/containers/0/image', value: 'two' }],
      { ...container, image: 'two' },
    ],
    ['merge', inTemplate({ name: 'main', image: 'one', env }), { ...container, env }],
    [
      'strategic-merge',
      inTemplate({ name: 'main', env: [...env, { name: 'A', $patch: 'delete' }] }),
      { ...container, env },
    ],
  ])('%s', async (type, patch, changed) => {
    const { cluster, ask } = await start();
    // The template has to be spread last, as its `spec` replaces that of the pod.
    cluster.put({ ...pod('web'), kind: 'Deployment', apiVersion: 'apps/v1', ...inTemplate(container) });
    const path = '/apis/apps/v1/namespaces/default/deployments/web';
    const { body } = await ask('PATCH', path, patch, `application/${type}-patch+json`);
    // `toMatchObject` lets additional fields pass but compares the length of lists, so a variable
    // A that was left behind would be noticed.
    expect(body).toMatchObject(inTemplate(changed));
  });

  test('custom resources take no strategic ones', async () => {
    const { cluster, ask } = await start();
    cluster.put({ apiVersion: 'route.harvik.example/v1', kind: 'Route', metadata: { name: 'web' } });
    const path = '/apis/route.harvik.example/v1/namespaces/default/routes/web';
    // The patch is empty, so it can only be its type that is refused.
    expect((await ask('PATCH', path, {}, 'application/strategic-merge-patch+json')).code).toBe(415);
  });
});

test('who wrote from an old version, has an old token or lacks a right is refused', async () => {
  const { cluster, ask } = await start();
  // Keeps the version from before the next put, which makes writing it back a conflict.
  const old = cluster.put(pod('web'));
  cluster.put({ ...pod('web'), status: { phase: 'Running' } });
  expect((await ask('PUT', `${PODS}/web`, old)).body).toMatchObject({ code: 409, reason: 'Conflict' });

  // The same function decides about requests and answers access reviews, so both are checked with
  // it.
  cluster.refuse = ({ verb }) => (verb === 'delete' ? 'only reading' : undefined);
  expect((await ask('DELETE', `${PODS}/web`)).body.message).toContain('only reading');
  const review = { spec: { resourceAttributes: { verb: 'delete', resource: 'pods' } } };
  const { body } = await ask('POST', '/apis/authorization.k8s.io/v1/selfsubjectaccessreviews', review);
  expect(body.status).toEqual({ allowed: false, reason: 'only reading' });

  // Has to be read before it expires, as `cluster.token` gives the new one afterwards. `ask` reads
  // the token for each request and would therefore send the valid one.
  const { token } = cluster;
  cluster.expireToken();
  const dispatcher = new Agent({ connect: { ca: cluster.certificate } });
  const headers = { authorization: `Bearer ${token}` };
  expect((await fetch(`${cluster.url}${PODS}`, { headers, dispatcher })).status).toBe(401);
  await dispatcher.destroy();
});

describe('as a real cluster, it refuses', () => {
  const web = { metadata: { name: 'web' } };
  // Each case has a title, a method, a body, the code and a part of the message that is expected.
  test.each<[string, string, object, number, string]>([
    [
      'a version in what is new',
      'POST',
      { metadata: { name: 'b', resourceVersion: '1' } },
      500,
      'should not be set',
    ],
    [
      'a number for a text',
      'POST',
      { ...web, data: { a: 1 } },
      400,
      'cannot unmarshal number into Go struct',
    ],
    ['a text for a list', 'POST', { metadata: { name: 'b', finalizers: 'x' } }, 400, 'metadata.finalizers'],
    ['another kind', 'POST', { ...web, kind: 'Pod' }, 400, 'cannot be handled as a ConfigMap'],
    ['unknown fields', 'POST', { ...web, datum: {} }, 400, 'strict decoding error: unknown field "datum"'],
    ['another name', 'PATCH', { metadata: { name: 'b' } }, 400, 'the name of the object (b) does not match'],
    ['another uid', 'PATCH', { metadata: { uid: 'b' } }, 422, 'metadata.uid: Invalid value: "b"'],
    ['another type', 'PATCH', { data: { a: true } }, 422, 'cannot unmarshal boolean into Go struct'],
  ])('%s', async (_what, method, body, code, message) => {
    const { cluster, ask } = await start();
    // Only the PATCH cases are about `a`. The others try to create `web` or `b`, so none of them
    // is refused because a name is taken.
    cluster.put({ apiVersion: 'v1', kind: 'ConfigMap', metadata: { name: 'a' } });
    // It is `Strict` that turns an unknown field such as `datum` into an error.
    const path = `/api/v1/namespaces/default/configmaps${method === 'PATCH' ? '/a' : ''}?fieldValidation=Strict`;
    const type = `application/${method === 'PATCH' ? 'merge-patch+' : ''}json`;
    const answer = await ask(method, path, body, type);
    expect(answer).toMatchObject({ code, body: { message: expect.stringContaining(message) } });
  });
});

test('each run of a container has a log of its own', async () => {
  const { cluster } = await start();
  const read = async (query: string) => {
    const headers = { authorization: `Bearer ${cluster.token}` };
    const dispatcher = new Agent({ connect: { ca: cluster.certificate } });
    const text = await (
      await fetch(`${cluster.url}${PODS}/web/log?${query}`, { headers, dispatcher })
    ).text();
    await dispatcher.destroy();
    return text;
  };
  cluster.put(pod('web'));
  cluster.log('web', 'one');
  // A higher restartCount is all that makes a restart here: the next line goes to the log of run
  // 1, while `one` stays in that of run 0.
  cluster.put({ ...pod('web'), status: { containerStatuses: [{ name: 'main', restartCount: 1 }] } });
  cluster.log('web', 'two');
  expect(await read('')).toBe('two\n');
  expect(await read('previous=true')).toBe('one\n');
  // The time asked for is cut to whole seconds. The present moment could be cut to before `two`
  // was printed, and the line would appear; two seconds later it can't.
  expect(await read(`sinceTime=${new Date(Date.now() + 2000).toISOString()}`)).toBe('');
});

test('a program goes on without the connection of who has started it', async () => {
  const { cluster } = await start();
  cluster.put(pod('web'));
  const file = join(await createTemporaryFolder(), 'config');
  await writeKubeconfig(file, { test: { cluster } });
  const kubeconfig = new KubeConfig();
  kubeconfig.loadFromFile(file);
  // The two nulls stand for the error output and the input, and the last argument asks for no
  // terminal.
  const run = (command: string, output: PassThrough) =>
    new Exec(kubeconfig).exec('default', 'web', 'main', ['sh', '-c', command], output, null, null, false);
  const [started, found] = [collect(), collect()];
  // The pause leaves time to close the connection between the first output and the creation of the
  // file.
  const connection = await run('echo begun; sleep 0.5; touch /tmp/done', started);
  await eventually(() => expect(started.text).toContain('begun'));
  connection.close();
  // The loop ends only when the first program has made the file, which it does after its
  // connection was closed.
  await run('until [ -e /tmp/done ]; do sleep 0.1; done; echo found', found);
  await eventually(() => expect(found.text).toContain('found'));
});

test('a shell and a port of a pod can be reached', async () => {
  const { cluster } = await start();
  const { spec, ...others } = pod('web');
  const containers = [{ ...spec.containers[0], ports: [{ containerPort: 80 }] }];
  cluster.put({ ...others, spec: { containers } });
  const file = join(await createTemporaryFolder(), 'config');
  await writeKubeconfig(file, { test: { cluster } });
  const kubeconfig = new KubeConfig();
  kubeconfig.loadFromFile(file);

  // The client reads the size of the terminal from these two fields of the output.
  const terminal = collect({ columns: 70, rows: 20 });
  const input = new PassThrough();
  const ended = vi.fn();
  await new Exec(kubeconfig).exec('default', 'web', 'main', 'sh', terminal, null, input, true, ended);
  await eventually(() => expect(terminal.text).toContain('web/main $'));
  input.write('stty size; exit 3\n');
  // `stty size` prints the rows before the columns.
  await eventually(() => expect(terminal.text).toContain('20 70'));
  await eventually(() => expect(ended).toHaveBeenCalledWith(expect.objectContaining({ status: 'Failure' })));

  const forward = async (port: number) => {
    const [answer, request] = [collect(), new PassThrough()];
    // Content and errors go to the same stream, so the refusal of a port can be read like an
    // answer.
    await new PortForward(kubeconfig).portForward('default', 'web', [port], answer, answer, request);
    request.write('GET /hello HTTP/1.1\r\nHost: web\r\n\r\n');
    return answer;
  };
  // The container names port 80 only, so 81 has to be refused.
  const [open, closed] = [await forward(80), await forward(81)];
  await eventually(() => expect(open.text).toContain('/hello in the cluster'));
  await eventually(() => expect(closed.text).toContain('connection refused'));
});

/** A stream that keeps what is written to it. */
function collect(size = {}) {
  const stream = Object.assign(new PassThrough(), { ...size, text: '' });
  stream.on('data', (content: Buffer) => {
    stream.text += content;
  });
  return stream;
}
