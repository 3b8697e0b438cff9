/*
 * Applies and creates manifests through a Kubernetes client whose test cluster can be read and
 * changed directly. Objects come as YAML, as files or as plain objects; a text may be accompanied
 * by the one it was edited from, and then only the difference between both counts. Hooks of the
 * cluster refuse requests or change objects while a request is under way, which is how the tests
 * bring about conflicts and missing permissions. Most assertions look at what the cluster holds
 * afterwards, others at the error or at the objects returned.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { ClusterFailure } from '@velkor-desktop/testing/cluster/ClusterFailure';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { createTestKubernetesClient } from '../../testing/cluster/createTestKubernetesClient.ts';

/**
 * The tests name context `b` in each call, and get the cluster that belongs to it. That context
 * has a namespace of its own, while `a` has none.
 */
async function start() {
  const { client, clusters, telemetry } = await createTestKubernetesClient({
    a: {},
    b: { namespace: 'dev' },
  });
  return { manifests: client.manifests, cluster: clusters.b, telemetry };
}

/**
 * Holds what real files contain: server fields copied from another object, a document with nothing
 * but a comment, keys without a value, and a mode once as text and once as an octal number.
 */
const MANIFESTS = `
apiVersion: v1
kind: ConfigMap
metadata: {name: settings, namespace: dev, uid: old, resourceVersion: "1"}
data: {mode: "0644", level: debug}
---
# Only a comment
---
apiVersion: apps/v1
kind: Deployment
metadata:
  name: web
  namespace:
  annotations:
spec:
  selector: {matchLabels: {app: web}}
  template:
    metadata: {labels: {app: web}}
    spec:
      containers: [{name: main, image: one}]
      volumes: [{name: files, configMap: {name: settings, defaultMode: 0644}}]
---
apiVersion: v1
kind: Namespace
metadata: {name: other}
`;

test('brings a file to the named context: each object where it belongs, without what the cluster sets', async () => {
  const { manifests, cluster, telemetry } = await start();
  const file = join(await createTemporaryFolder(), 'all.yaml');
  await writeFile(file, MANIFESTS);
  const names = async (applying: Promise<{ metadata?: { name?: string } }[]>) =>
    (await applying).map(({ metadata }) => metadata?.name);

  // The result keeps the order of the file. The document that holds only a comment has no entry in
  // it.
  expect(await names(manifests.applyResourcesFromFile('b', file, 'default'))).toEqual([
    'settings',
    'web',
    'other',
  ]);
  const { metadata, data } = cluster.get('configmaps', 'settings', 'dev');
  expect(data).toEqual({ mode: '0644', level: 'debug' });
  // The uid in the file belongs to some earlier object. The new one has to get its own from the
  // cluster.
  expect(metadata.uid).not.toBe('old');
  // The manifest is remembered in the annotation that kubectl uses too. It has empty annotations
  // there, although the file gives this object none.
  const applied = metadata.annotations?.['kubectl.kubernetes.io/last-applied-configuration'];
  expect(JSON.parse(applied ?? '')).toMatchObject({ kind: 'ConfigMap', metadata: { annotations: {} } });
  // The unquoted 0644 is octal: 6 × 64 + 4 × 8 + 4 = 420. The quoted one in the ConfigMap stays a
  // text.
  expect(cluster.get('deployments', 'web').spec).toMatchObject({
    template: { spec: { volumes: [{ configMap: { defaultMode: 420 } }] } },
  });
  // Four documents are in the file, but the empty one doesn't count.
  expect(telemetry.track).toHaveBeenCalledWith('kubernetesSyncResources', {
    manifestsSize: 3,
    action: 'apply',
    namespace: true,
  });

  await manifests.createResourcesFromFile('b', file);
  // Three objects, three POSTs over both calls: creating what was applied before must not send
  // another one.
  expect(cluster.requests.filter(({ method }) => method === 'POST')).toHaveLength(3);
  // A file that is given twice is applied twice, 2 × 3 objects; duplicates aren't merged.
  expect(await names(manifests.applyResourcesFromFile('b', [file, file]))).toHaveLength(6);
});

test('brings objects together with the definition of their kind', async () => {
  const { manifests, cluster } = await start();
  // The definition has to stand before the first object of its kind. A cluster may take a while to
  // serve a new kind, which is why KindsOfCluster asks again for those it has learned about.
  await manifests.applyResourcesFromYAML(
    'b',
    `
apiVersion: apiextensions.k8s.io/v1
kind: CustomResourceDefinition
metadata: {name: shops.example.com}
spec:
  group: example.com
  scope: Namespaced
  names: {kind: Shop, plural: shops}
  versions: [{name: v1, served: true, storage: true}]
---
apiVersion: example.com/v1
kind: Shop
metadata: {name: books}
`,
  );
  expect(cluster.get('shops', 'books').kind).toBe('Shop');
});

test('applies each object of a list that `kubectl get`, the API or PowerShell has written', async () => {
  const { manifests, cluster } = await start();
  const map = (name: string) => ({ apiVersion: 'v1', kind: 'ConfigMap', metadata: { name } });
  // Taking "List" off this kind leaves nothing, so the kind has to come from the items, which
  // override what the list says.
  const list = { apiVersion: 'v1', kind: 'List', items: [map('one'), map('two')], metadata: {} };
  await manifests.applyResourcesFromYAML('b', JSON.stringify(list));
  // Here the item has neither kind nor version. It becomes a Deployment of apps/v1 through the
  // list, whose kind loses its ending.
  const ofApi = { apiVersion: 'apps/v1', kind: 'DeploymentList', items: [{ metadata: { name: 'web' } }] };
  const file = join(await createTemporaryFolder(), 'utf-16.json');
  // Windows PowerShell redirects output as UTF-16 with a byte order mark, so a file can't be taken
  // for UTF-8 unseen.
  await writeFile(file, `\ufeff${JSON.stringify(ofApi)}`, 'utf16le');
  await manifests.applyResourcesFromFile('b', file);
  expect(cluster.list('configmaps').map(({ metadata }) => metadata.name)).toEqual(['one', 'two']);
  expect(cluster.list('deployments').map(({ metadata }) => metadata.name)).toEqual(['web']);
});

test('hands names to the cluster that are no texts in YAML, for it to refuse them', async () => {
  const { manifests } = await start();
  // YAML reads these as true and 0. The 0 is falsy, so a check for a missing name has to compare
  // with undefined, or the user would be told that there is no name.
  for (const name of ['on', '0']) {
    const applying = manifests.applyResourcesFromYAML('b', `{kind: ConfigMap, metadata: {name: ${name}}}`);
    await expect(applying).rejects.toThrow('metadata.name of type string');
  }
});

test('changes objects of kinds that the cluster can’t merge by itself', async () => {
  const { manifests, cluster } = await start();
  // Clusters support strategic merge patches for built-in kinds only, so a route needs another way
  // to be changed.
  const route = (host: string) => `
    apiVersion: route.harvik.example/v1
    kind: Route
    metadata: {name: web}
    spec: {host: ${host}, to: {kind: Service, name: web}}`;
  await manifests.applyResourcesFromYAML('b', route('one.example'));
  await manifests.applyResourcesFromYAML('b', route('two.example'));
  expect(cluster.get('routes', 'web').spec).toMatchObject({ host: 'two.example', to: { name: 'web' } });
});

test('does to an object just what the user has done to its text', async () => {
  const { manifests, cluster } = await start();
  const map = (data: string, labels: string) => `
    apiVersion: v1
    kind: ConfigMap
    metadata: {name: settings, namespace: default, finalizers: [keep/it], labels: {${labels}}}
    data: {${data}}`;
  // This is the text as the user saw it before typing. What differs from it later is the user's
  // doing, and everything else is left to the cluster.
  const before = map('mode: dark, level: low', 'a: x, b: x');
  await manifests.applyResourcesFromYAML('b', before);
  // Somebody else changes it while the user types.
  await manifests.applyResourcesFromYAML('b', map('mode: dark, level: high', 'a: x, b: x, c: x'));
  const { uid } = cluster.get('configmaps', 'settings').metadata;
  // An edited text carries the uid of its object, by which it is told from a manifest that was
  // written for any cluster.
  const withUid = (text: string) => text.replace('{name', `{uid: ${uid}, name`);
  // Compared with `before`, the mode becomes light, and label `b` and the finalizer are gone.
  // `level: low` only moves to the front, which is no change.
  const after = map('mode: light', 'a: x').replace('keep/it', '').replace('mode', 'level: low, mode');
  await manifests.applyResourcesFromYAML('b', withUid(after), withUid(before));
  const { metadata, data } = cluster.get('configmaps', 'settings');
  // The user never touched `level`, so the other person's `high` stays, although the edited text
  // still says `low`.
  expect(data).toEqual({ mode: 'light', level: 'high' });
  // Label `b` was removed by the user and `c` added by somebody else, and both changes hold. The
  // list of finalizers is emptied, not left as it was.
  expect([metadata.labels, metadata.finalizers]).toEqual([{ a: 'x', c: 'x' }, []]);
  // A comment changes the text but not the object, so nothing is applied and nothing returned.
  expect(await manifests.applyResourcesFromYAML('b', `${withUid(before)} # same`, withUid(before))).toEqual(
    [],
  );
});

test('two people change one deployment, and neither undoes what the other has done', async () => {
  const { manifests, cluster } = await start();
  const deployment = (image: string, level: string, containers = '') => `
    apiVersion: apps/v1
    kind: Deployment
    metadata: {name: web, namespace: default}
    spec:
      template:
        spec:
          containers:
            - {name: main, image: ${image}, args: [serve], env: [{name: LEVEL, value: ${level}}]}
            ${containers}`;
  await manifests.applyResourcesFromYAML('b', deployment('one', 'low'));
  const { uid } = cluster.get('deployments', 'web').metadata;
  const withUid = (text: string) => text.replace('{name: web', `{uid: ${uid}, name: web`);
  const before = withUid(deployment('one', 'low'));
  // The first of these is in the cluster before the edit is sent, the second gets there during it.
  const others = [deployment('two', 'low'), deployment('two', 'low', '- {name: proxy, image: proxy}')];
  await manifests.applyResourcesFromYAML('b', others[0] ?? '');
  // The second change comes while the edit is on its way.
  cluster.beforeAnswer = async ({ method }) => {
    // `splice(1)` takes the second change out at the first PATCH and leaves one entry, so later
    // ones find nothing. Without that, the PATCH sent by this nested call would start another one,
    // without end.
    const next = method === 'PATCH' ? others.splice(1).at(0) : undefined;
    if (next) await manifests.applyResourcesFromYAML('b', next);
  };
  // The edited text still says image `one`, as `before` does, so the image isn't part of the edit.
  // Only the level and the container `cache` are.
  await manifests.applyResourcesFromYAML(
    'b',
    withUid(deployment('one', 'high', '- {name: cache, image: cache}')),
    before,
  );
  // Image `two` and `proxy` come from the other person, `high` and `cache` from the user. The
  // containers are matched by name, so neither list replaces the other.
  const containers = [
    { name: 'main', image: 'two', args: ['serve'], env: [{ name: 'LEVEL', value: 'high' }] },
    { name: 'cache', image: 'cache' },
    { name: 'proxy', image: 'proxy' },
  ];
  expect(cluster.get('deployments', 'web').spec).toEqual({ template: { spec: { containers } } });

  const { metadata } = cluster.get('deployments', 'web');
  // Now both have changed the same field: the user from `one` to `three`, the other person from
  // `one` to `two`. Neither can win without undoing the other, so the edit is refused and the path
  // names the container.
  await expect(
    manifests.applyResourcesFromYAML('b', withUid(deployment('three', 'low')), before),
  ).rejects.toThrow('spec.template.spec.containers[main].image is now "two"');
  expect(cluster.get('deployments', 'web').metadata).toEqual(metadata);
});

test('gives the cluster’s own reason for a refusal, and doesn’t try to create what exists', async () => {
  const { manifests, cluster } = await start();
  const pod = (command: string) => `
    apiVersion: v1
    kind: Pod
    metadata: {name: web}
    spec: {containers: [{name: main, image: one, command: [${command}]}]}`;
  await manifests.applyResourcesFromYAML('b', pod('run'));
  await expect(manifests.applyResourcesFromYAML('b', pod('stop'))).rejects.toThrow(
    'Forbidden: pod updates may not',
  );
  // The one POST is from the first call. A refused change must not lead to an attempt at creating
  // the pod, whose error would hide the real reason.
  expect(cluster.requests.filter(({ method }) => method === 'POST')).toHaveLength(1);
  // The manifest gives no version, so `v1` in the message is the default.
  await expect(manifests.applyResourcesFromYAML('b', 'kind: Oddity\nmetadata: {name: x}')).rejects.toThrow(
    'The cluster knows no kind "Oddity" in "v1".',
  );
  await expect(manifests.applyResourcesFromFile('b', '/none.yaml')).rejects.toThrow(
    'File /none.yaml does not exist',
  );
  await expect(manifests.applyResourcesFromYAML('b', 'kind: [')).rejects.toThrow(/at line 1, column \d+\.$/);
});

test('who may create objects but not read them is told so where there is one already', async () => {
  const { manifests, cluster } = await start();
  // Only reading is refused; creating and changing are still allowed.
  cluster.refuse = ({ verb }) => (verb === 'get' ? 'not you' : undefined);
  const map = { apiVersion: 'v1', kind: 'ConfigMap', metadata: { name: 'a' } };
  const apply = () => manifests.applyResourcesFromYAML('b', JSON.stringify(map));
  // There is no object yet, and creating one has to work without reading it.
  expect(await apply()).toHaveLength(1);
  // Now it exists, so applying has to read it, and the user gets to see that refusal rather than a
  // conflict.
  await expect(apply()).rejects.toThrow('cannot get resource "configmaps"');
  // Creating passes over what is there already, and needs no permission to read for that. The
  // empty result says that nothing was created.
  expect(await manifests.createResources('b', [map])).toEqual([]);
});

test('a failure among several objects says where it was, and what was done before', async () => {
  const { manifests, cluster } = await start();
  const folder = await createTemporaryFolder();
  const write = async (name: string, text: string) => {
    await writeFile(join(folder, name), text);
    return join(folder, name);
  };
  const map = (name: string) => `kind: ConfigMap\nmetadata: {name: ${name}}`;
  const good = await write('good.yaml', [map('one'), map('two')].join('\n---\n'));
  const odd = await write('odd.yaml', ['kind: Oddity\nmetadata: {name: x}', map('three')].join('\n---\n'));
  const bad = await write('bad.yaml', 'kind: [');
  // The broken file comes second, yet nothing of the first is applied: all files are read before
  // the cluster is changed.
  await expect(manifests.applyResourcesFromFile('b', [good, bad])).rejects.toThrow(bad);
  expect(cluster.list('configmaps')).toHaveLength(0);
  // An unknown kind shows only when its turn comes. `good` brings two objects and `odd` two more,
  // so it stops at the third with 2 of 4 done, and `three` is never reached.
  await expect(manifests.applyResourcesFromFile('b', [good, odd])).rejects.toThrow(
    'knows no kind "Oddity" in "v1".\nThis stopped at Oddity "x": 2 of 4 objects were done before',
  );
  expect(cluster.list('configmaps')).toHaveLength(2);
});

test('a number that would lose digits is refused in a file, but not in the text of an object, which may have lost them', async () => {
  const { manifests, cluster } = await start();
  const file = join(await createTemporaryFolder(), 'large.yaml');
  // This is 2^53 + 1, the first whole number that a JavaScript number can't hold; it would
  // silently become 9007199254740992.
  const web =
    '{apiVersion: apps/v1, kind: Deployment, metadata: {name: web}, spec: {replicas: 9007199254740993}}';
  await writeFile(file, web);
  await expect(manifests.applyResourcesFromFile('b', file)).rejects.toThrow(
    /large\.yaml can't be read: 9007199254740993 is too large .* at line 1, column \d+\.$/,
  );
  expect(cluster.list('deployments')).toEqual([]);
  // A text may come from the application itself, where the number was rounded before the user saw
  // it. Refusing it would keep the user from changing anything else in that object.
  expect(await manifests.applyResourcesFromYAML('b', web)).toHaveLength(1);
});

test('what was done to the text of an object isn’t done to another one of the same name', async () => {
  const { manifests, cluster } = await start();
  const present = cluster.put({ apiVersion: 'v1', kind: 'ConfigMap', metadata: { name: 'a' } });
  // Name and namespace are the same as those of the present object, so only the uid tells that the
  // edit was made to another one.
  const before = { ...present, metadata: { ...present.metadata, uid: 'of another cluster' } };
  const after = { ...before, data: { mine: '1' } };
  await expect(
    manifests.applyResourcesFromYAML('b', JSON.stringify(after), JSON.stringify(before)),
  ).rejects.toThrow('has its name now');
  expect(cluster.get('configmaps', 'a').data).toBeUndefined();
});

test('applies a file as it is now: what was taken out of it since is gone', async () => {
  const { manifests, cluster } = await start();
  const map = (data: object) =>
    JSON.stringify({ apiVersion: 'v1', kind: 'ConfigMap', metadata: { name: 'a' }, data });
  await manifests.applyResourcesFromYAML('b', map({ one: '1', two: '2' }));
  const present = cluster.get('configmaps', 'a');
  // Somebody else changes `one` and adds `theirs`, without touching the manifest that was
  // remembered when the object was applied.
  cluster.put({ ...present, data: { one: '3', two: '2', theirs: '4' } });
  expect(await manifests.applyResourcesFromYAML('b', map({ one: '1' }))).toHaveLength(1);
  // `one` is in the file and gets its value from there. `two` was in the last manifest but is no
  // longer in this one, so it is removed. `theirs` was in neither, so it stays.
  expect(cluster.get('configmaps', 'a').data).toEqual({ one: '1', theirs: '4' });

  // With their manifests they would be larger than a cluster takes.
  const large = 'x'.repeat(300_000);
  // Here no single value is large, but 2000 × 200 characters are too much together: the
  // annotations of an object may take 256 KiB.
  const many = Object.fromEntries(
    Array.from({ length: 2000 }, (_, index) => [`key-${index}`, 'x'.repeat(200)]),
  );
  // Each round also has to remove the keys of the round before, though its manifest was too large
  // to be remembered whole.
  for (const data of [{ large }, many, { one: '1' }]) {
    await manifests.applyResourcesFromYAML('b', map(data));
    expect(cluster.get('configmaps', 'a').data).toEqual({ ...data, theirs: '4' });
  }
  // The names alone are too large here: 10 × 50 + 90 × 100 + 900 × 150 + 1000 × 200 = 344,500
  // characters. Leaving out the values wouldn't help.
  const names = Object.fromEntries(Array.from({ length: 2000 }, (_, index) => [`${index}`.repeat(50), '']));
  await manifests.applyResourcesFromYAML('b', map(names));
  // Where even the names don't fit, the object is still applied, and no annotation of an earlier
  // manifest is left behind.
  expect(cluster.get('configmaps', 'a').metadata.annotations).toEqual({});
});

test('an object with empty fields can be applied again, and has none of them, unless its kind is a custom one', async () => {
  const { manifests, cluster } = await start();
  // `release` has no value, which YAML reads as null. The selector is used twice, the second time
  // inside a list, so that nulls have to be found at any depth.
  const selector = '{matchLabels: {app: web, release: }}';
  const spec = `{selector: ${selector}, template: {spec: {containers: [{name: main, args: }], affinity: {podAntiAffinity: {
    requiredDuringSchedulingIgnoredDuringExecution: [{topologyKey: a, labelSelector: ${selector}}]}}}}}`;
  const apply = async () => {
    await manifests.applyResourcesFromYAML(
      'b',
      `{apiVersion: apps/v1, kind: Deployment, metadata: {name: web}, spec: ${spec}}
---
{apiVersion: route.harvik.example/v1, kind: Route, metadata: {name: web}, spec: {host: }}`,
    );
    return [cluster.get('deployments', 'web'), cluster.get('routes', 'web')];
  };
  const first = await apply();
  const matching = { matchLabels: { app: 'web' } };
  const term = { topologyKey: 'a', labelSelector: matching };
  const affinity = { podAntiAffinity: { requiredDuringSchedulingIgnoredDuringExecution: [term] } };
  // In a merge patch null means removal, so a null in a built-in kind is taken as a field that
  // isn't there. A custom kind may allow null as a value, so the route keeps it.
  expect(first.map(object => object.spec)).toEqual([
    { selector: matching, template: { spec: { containers: [{ name: 'main' }], affinity } } },
    { host: null },
  ]);
  // The second time there is an object to compare with, and the empty fields must not count as a
  // difference to it.
  expect(await apply()).toEqual(first);
});

test('applies a file to what has changed each time it was read, and was replaced in between', async () => {
  const { manifests, cluster } = await start();
  const map = (mode: string) => `{kind: ConfigMap, metadata: {name: a}, data: {mode: ${mode}}}`;
  await manifests.applyResourcesFromYAML('b', map('dark'));
  let changes = 0;
  // Each PATCH finds an object that has changed since it was read. At the first one the object is
  // even removed and put back, so that the change has to be worked out anew from what is there.
  cluster.beforeAnswer = ({ method }) => {
    if (method !== 'PATCH') return;
    const present = cluster.get('configmaps', 'a');
    if (!changes) cluster.remove('configmaps', 'a');
    cluster.put({ ...present, data: { ...Object(present.data), changes: String(++changes) } });
  };
  await manifests.applyResourcesFromYAML('b', map('light'));
  // The last change of the others survives along with the new mode. How many attempts it took is
  // left open, hence the counter instead of a fixed number.
  expect(cluster.get('configmaps', 'a').data).toEqual({ mode: 'light', changes: String(changes) });
});

test('what was taken out of the texts of a secret is gone', async () => {
  const { manifests, cluster } = await start();
  // `stringData` can only be written: the cluster encodes it and keeps it under `data`.
  const secret = (texts: string) => `{kind: Secret, metadata: {name: a}, stringData: {${texts}}}`;
  await manifests.applyResourcesFromYAML('b', secret('name: me, password: hunter2'));
  await manifests.applyResourcesFromYAML('b', secret('name: you'));
  // The password was taken out of `stringData`, where the cluster has nothing to remove, so the
  // removal has to reach its key in `data`.
  expect(cluster.get('secrets', 'a').data).toEqual({ name: btoa('you') });
});

test('a manifest that takes the place of an object’s text is applied like a file, where the object is', async () => {
  const { manifests, cluster } = await start();
  cluster.put({ apiVersion: 'v1', kind: 'Namespace', metadata: { name: 'dev' } });
  const web = { apiVersion: 'apps/v1', kind: 'Deployment', metadata: { name: 'web', namespace: 'dev' } };
  const present = cluster.put({ ...web, spec: { replicas: 8, paused: true } });
  // The pasted text has no uid and no namespace, so it isn't an edit of the object's text. Taken
  // for one, it would remove `replicas`, which it doesn't mention.
  const pasted = 'apiVersion: apps/v1\nkind: Deployment\nmetadata: {name: web}\nspec: {paused: false}';
  await manifests.applyResourcesFromYAML('b', pasted, JSON.stringify(present));
  // One deployment with 8 replicas is left: the namespace came from the object that was shown, and
  // no second one was created elsewhere.
  expect(cluster.list('deployments').map(({ spec }) => spec)).toEqual([{ replicas: 8, paused: false }]);
});

// Each text becomes the second document, so the messages have to count from one.
test.each([
  ['metadata: {name: x}', 'Object 2 of 2 has no "kind".'],
  ['kind: ConfigMap', 'Object 2 of 2 has no name in its "metadata".'],
  ['kind: ConfigMap\nmetadata: {generateName: x-}', 'Object 2 of 2 has a "generateName"'],
])('changes nothing where an object can’t be applied: %s', async (text, message) => {
  const { manifests, cluster } = await start();
  // The first object could be applied as it is. It must not be, since all of them are checked
  // before the first request.
  const all = `kind: ConfigMap\nmetadata: {name: a}\n---\n${text}`;
  await expect(manifests.applyResourcesFromYAML('b', all)).rejects.toThrow(message);
  expect(cluster.list('configmaps')).toEqual([]);
});

test('creates an object for whose name the cluster is asked', async () => {
  const { manifests, cluster } = await start();
  // A generated name is accepted for creating only; applying such a manifest again would make
  // another object each time.
  await manifests.createResources('b', [{ kind: 'ConfigMap', metadata: { generateName: 'x-' } }]);
  expect(cluster.list('configmaps')[0]?.metadata.name).toMatch(/^x-./);
});

test('misspelt fields are refused, with the reason alone', async () => {
  const { manifests } = await start();
  const apply = (field: string) =>
    manifests.applyResourcesFromYAML('b', `{kind: ConfigMap, metadata: {name: a}, ${field}: {a: b}}`);
  await expect(apply('datum')).rejects.toThrow('strict decoding error: unknown field "datum"');
  // Now the object exists, so the next attempt changes it instead of creating it. The refusal has
  // to read the same on both ways.
  await apply('data');
  await expect(apply('datum')).rejects.toThrow(/^strict decoding error: unknown field "datum"$/);
});

test('the refusal of a secret doesn’t show what it holds', async () => {
  const { manifests, cluster } = await start();
  const present = cluster.put({
    ...{ apiVersion: 'v1', kind: 'Secret', metadata: { name: 'login' } },
    data: { key: 'aHVudGVyMg==' },
  });
  const edited = { ...present, data: { key: 'plain text' } };
  // The pattern spans the whole message, so neither the value nor anything around the reason may
  // be added.
  await expect(
    manifests.applyResourcesFromYAML('b', JSON.stringify(edited), JSON.stringify(present)),
  ).rejects.toThrow(/^illegal base64 data at input byte 4$/);
  cluster.beforeAnswer = ({ method }) => {
    // A cluster may print the rejected object in its reason, with the bytes of the secret in it.
    const value = 'core.Secret{Data:map[string][]uint8{"key":[]uint8{0x68}}}';
    if (method === 'PATCH') throw new ClusterFailure(422, 'Invalid', `data: Invalid value: ${value}: no`);
  };
  // The field and the reason are kept, and the printed value between them is cut out.
  await expect(
    manifests.applyResourcesFromYAML('b', JSON.stringify({ ...present, data: {} })),
  ).rejects.toThrow(/^data: Invalid value: no$/);
});
