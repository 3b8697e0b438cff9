import { readFile } from 'node:fs/promises';
import type { KubernetesObject } from '@kubernetes/client-node';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { z } from 'zod';
import { errorCode } from '../../errors/errorCode.ts';
import { readYamlDocuments } from '../../files/readYamlDocuments.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { apiPath } from '../client/apiPath.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { describeFailure } from '../client/describeFailure.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import { createMergePatch } from './createMergePatch.ts';
import { KindsOfCluster } from './KindsOfCluster.ts';
import { type EditConflict, mergeChanges } from './mergeChanges.ts';

const LAST_APPLIED = 'kubectl.kubernetes.io/last-applied-configuration';
const FIELD_MANAGER = 'velkor-desktop';
const MERGE_PATCH = 'application/merge-patch+json';

/** How often an object may change while an edit of it is on its way. */
const MOST_TRIES = 10;

/** The cluster sets them itself. */
const SERVER_FIELDS = ['resourceVersion', 'uid', 'selfLink', 'creationTimestamp', 'managedFields'] as const;

/** YAML takes `on` for a boolean, and `2026` for a number. */
const name = z.union([z.string().min(1), z.number(), z.boolean()]);

/** What has a kind and a name. The rest can be anything: the cluster refuses what is wrong. */
const manifest = z.looseObject({
  apiVersion: z
    .unknown()
    .optional()
    .transform(version => String(version ?? 'v1')),
  kind: z.string().min(1),
  metadata: z.looseObject({ name, namespace: z.unknown().optional(), annotations: z.unknown().optional() }),
  status: z.unknown().optional(),
});

const annotationsSchema = z.record(z.string(), z.unknown()).nullish();

/** As `kubectl get` writes several objects. */
const manifestList = z.object({ kind: z.literal('List'), items: z.array(z.unknown()) });

type Manifest = z.infer<typeof manifest>;
type Action = 'create' | 'apply';

/** Brings manifests to the cluster of a context, whether that is the current one or not. */
export class ManifestApplier {
  constructor(
    private readonly current: CurrentContext,
    private readonly clients: ClusterClients,
    private readonly telemetry: UsageTracker,
  ) {}

  async createResourcesFromFile(context: string, filePath: string, namespace?: string): Promise<void> {
    const manifests = await loadManifestsFromFile(filePath);
    if (!manifests.some(hasKind)) throw new Error('No valid Kubernetes resources found in file');
    await this.syncResources(context, manifests, 'create', namespace);
  }

  /** Leaves objects that exist as they are, and answers with the others. */
  createResources(context: string, manifests: unknown[], namespace?: string): Promise<KubernetesObject[]> {
    return this.syncResources(context, manifests, 'create', namespace);
  }

  async applyResourcesFromFile(
    context: string,
    filePath: string | string[],
    namespace?: string,
  ): Promise<KubernetesObject[]> {
    const manifests = (await Promise.all([filePath].flat().map(loadManifestsFromFile))).flat();
    if (!manifests.some(hasKind)) throw new Error('No valid Kubernetes resources found');
    return this.syncResources(context, manifests, 'apply', namespace);
  }

  /** With the text that the user began with, only what was changed is applied: others may have changed the rest since. */
  async applyResourcesFromYAML(context: string, yaml: string, before = ''): Promise<KubernetesObject[]> {
    const former = (await loadManifestsFromYAML(before)).flatMap(each => manifest.safeParse(each).data ?? []);
    return this.syncResources(context, await loadManifestsFromYAML(yaml), 'apply', undefined, former);
  }

  /**
   * Creates or changes the objects one after the other, and answers with those. The first failure ends it; what was done before
   * stays, and its message says how far that was.
   */
  async syncResources(
    context: string,
    manifests: unknown[],
    action: Action,
    namespace?: string,
    former: readonly Manifest[] = [],
  ): Promise<KubernetesObject[]> {
    const event = { manifestsSize: manifests.length, action, ...(namespace && { namespace: true }) };
    const objects = manifests.flatMap(each => manifest.safeParse(each).data ?? []);
    let done = 0;
    try {
      const client = this.clients.get(this.current.kubeconfig, context);
      const kinds = new KindsOfCluster(client);
      const results: KubernetesObject[] = [];
      for (const object of objects) {
        const before = former.find(candidate => isSame(candidate, object));
        const synced = before
          ? changeOne(client, kinds, before, object)
          : syncOne(client, kinds, object, action, namespace);
        results.push(...(await synced));
        kinds.learn(object);
        done++;
      }
      this.telemetry.track('kubernetesSyncResources', event);
      return results;
    } catch (error: unknown) {
      this.telemetry.track('kubernetesSyncResources', { ...event, error: describeFailure(error) });
      const failed = objects[done];
      if (!failed || objects.length === 1) throw error;
      const { kind, metadata } = failed;
      const progress = `This stopped at ${kind} "${metadata.name}": ${done} of ${objects.length} objects were done before, the others were not.`;
      throw new Error(`${messageOf(error)}\n${progress}`, { cause: error });
    }
  }
}

/** Does to an object what the user has done to its text, and nothing if that is nothing. */
async function changeOne(
  client: ClusterClient,
  kinds: KindsOfCluster,
  before: Manifest,
  after: Manifest,
): Promise<KubernetesObject[]> {
  const { collection } = await kinds.locate(after, 'default');
  const location = collection + apiPath`/${String(after.metadata.name)}`;
  for (let tries = 1; ; tries++) {
    const current = await client.request<Manifest>(location);
    const { merged, conflicts } = mergeChanges(
      withoutServerFields(before),
      withoutServerFields(after),
      current,
    );
    if (conflicts.length > 0) throw new Error(describeConflicts(conflicts));
    const patch = createMergePatch(current, merged);
    if (!Object.keys(patch).length) return [];
    const { resourceVersion } = current.metadata;
    const body = { ...patch, metadata: { ...Object(patch.metadata), resourceVersion } };
    try {
      const options = { query: { fieldManager: FIELD_MANAGER }, body, contentType: MERGE_PATCH };
      return [await client.request<KubernetesObject>(location, { method: 'PATCH', ...options })];
    } catch (error: unknown) {
      // Somebody was faster: what is sent must be made of what the object is now.
      const isOutdated = error instanceof ClusterError && error.reason === 'Conflict';
      if (!isOutdated || tries === MOST_TRIES) throw error;
    }
  }
}

function describeConflicts(conflicts: readonly EditConflict[]): string {
  const places = conflicts.map(({ path, current }) => {
    if (current === undefined) return `${path} is gone now`;
    return typeof current === 'object'
      ? `${path} is another one now`
      : `${path} is now ${JSON.stringify(current)}`;
  });
  return `Somebody else has changed the same since you began: ${places.join(', ')}. Take that over into your text, or revert your changes to begin anew.`;
}

function isSame(one: Manifest, other: Manifest): boolean {
  const identify = ({ apiVersion, kind, metadata: { name, namespace } }: Manifest) =>
    [apiVersion, kind, namespace, name].join('/');
  return identify(one) === identify(other);
}

async function syncOne(
  client: ClusterClient,
  kinds: KindsOfCluster,
  given: Manifest,
  action: Action,
  defaultNamespace = 'default',
): Promise<KubernetesObject[]> {
  const { collection, namespace } = await kinds.locate(given, defaultNamespace);
  const location = collection + apiPath`/${String(given.metadata.name)}`;
  const body = prepare(given, namespace);

  if (!(await exists(client, location))) {
    return [await client.request<KubernetesObject>(collection, { method: 'POST', body })];
  }
  if (action === 'create') return [];
  const patch = (contentType: string): Promise<KubernetesObject> =>
    client.request(location, {
      method: 'PATCH',
      query: { fieldManager: FIELD_MANAGER },
      body,
      contentType,
    });
  try {
    return [await patch('application/strategic-merge-patch+json')];
  } catch (error: unknown) {
    // Clusters know how to merge the lists of their own kinds, but not those of others.
    if (error instanceof ClusterError && error.status === 415) return [await patch(MERGE_PATCH)];
    throw error;
  }
}

/** What is sent of a manifest. It carries itself along, as other tools want to find it when they apply the next one. */
function prepare(given: Manifest, namespace: string | undefined): Manifest {
  const own = annotationsSchema.safeParse(given.metadata.annotations);
  if (!own.success) return withoutServerFields(given);
  const { [LAST_APPLIED]: _, ...annotations } = own.data ?? {};
  const received = { ...given, metadata: { ...given.metadata, annotations } };
  const { status: __, ...object } = withoutServerFields(received);
  const metadata: Manifest['metadata'] = {
    ...object.metadata,
    annotations: { ...annotations, [LAST_APPLIED]: JSON.stringify(received) },
    ...(namespace && { namespace }),
  };
  return { ...object, metadata };
}

function withoutServerFields(given: Manifest): Manifest {
  const metadata = { ...given.metadata };
  for (const field of SERVER_FIELDS) delete metadata[field];
  return { ...given, metadata };
}

async function exists(client: ClusterClient, location: string): Promise<boolean> {
  try {
    await client.request(location);
    return true;
  } catch (error: unknown) {
    // Who may not read it may still be allowed to create it.
    if (error instanceof ClusterError && (error.status === 404 || error.status === 403)) return false;
    throw error;
  }
}

/** Without the empty documents. */
async function loadManifestsFromYAML(text: string): Promise<unknown[]> {
  const documents = (await readYamlDocuments(text)).filter(Boolean);
  return documents.flatMap(document => manifestList.safeParse(document).data?.items ?? [document]);
}

async function loadManifestsFromFile(path: string): Promise<unknown[]> {
  try {
    return await loadManifestsFromYAML(await readFile(path, 'utf-8'));
  } catch (error: unknown) {
    if (errorCode(error) === 'ENOENT') throw new Error(`File ${path} does not exist`);
    throw new Error(`File ${path} can't be read: ${messageOf(error)}`, { cause: error });
  }
}

function hasKind(given: unknown): boolean {
  return z.looseObject({ kind: z.string().min(1) }).safeParse(given).success;
}
