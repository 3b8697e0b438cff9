import type { KubernetesObject } from '@kubernetes/client-node';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import { apiPath } from '../client/apiPath.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';
import type { ClusterClients } from '../client/ClusterClients.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { describeFailure } from '../client/describeFailure.ts';
import type { CurrentContext } from '../kubeconfig/CurrentContext.ts';
import { createMergePatch, type Fields, hasList } from './createMergePatch.ts';
import { FieldCheck } from './FieldCheck.ts';
import { KindsOfCluster } from './KindsOfCluster.ts';
import { prepare, readLastApplied, withFittingAnnotations } from './lastApplied.ts';
import {
  hasKind,
  loadManifestsFromFile,
  loadManifestsFromYAML,
  type Manifest,
  manifest,
  readManifests,
  withoutServerFields,
} from './Manifest.ts';
import { type EditConflict, mergeChanges } from './mergeChanges.ts';
import { mergeManifest } from './mergeManifest.ts';
import { ReplacedError } from './ReplacedError.ts';
import { withoutEmptyFields } from './withoutEmptyFields.ts';
import { withoutObjects } from './withoutObjects.ts';

/** A misspelt field is a mistake that would otherwise be passed over. */
const WRITE = { fieldManager: 'velkor-desktop', fieldValidation: 'Strict' };

/** How often an object may change while a change of it is on its way. */
const MOST_TRIES = 10;

/** Of the groups of Kubernetes itself, `k8s.io` is the only domain. */
const BUILT_IN = /^([^.]+(\.k8s\.io)?\/)?[^/]+$/;

/** One that a cluster has. */
type Present = Manifest & KubernetesObject;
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

  /**
   * With the text of an object that the user began with, only what was changed in it is applied: others may have changed the rest
   * since. What is no longer that object is applied like a file, by default to the same namespace.
   */
  async applyResourcesFromYAML(context: string, yaml: string, before = ''): Promise<KubernetesObject[]> {
    const [former] = (await loadManifestsFromYAML(before)).flatMap(
      each => manifest.safeParse(each).data ?? [],
    );
    const namespace = former?.metadata.namespace;
    return this.syncResources(
      context,
      await loadManifestsFromYAML(yaml),
      'apply',
      typeof namespace === 'string' ? namespace : undefined,
      former,
    );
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
    former?: Manifest,
  ): Promise<KubernetesObject[]> {
    const event = {
      manifestsSize: manifests.length,
      action,
      ...(namespace && { namespace: true }),
    };
    let objects: Manifest[] = [];
    let done = 0;
    try {
      objects = readManifests(manifests, action === 'create');
      const client = this.clients.forUser(this.current.kubeconfig, context);
      const kinds = new KindsOfCluster(client);
      const fields = new FieldCheck(client);
      const results: KubernetesObject[] = [];
      for (const object of objects) {
        await fields.check(object);
        const synced =
          former && isSame(former, object)
            ? editOne(client, kinds, former, object)
            : syncOne(client, kinds, object, action, namespace);
        results.push(...(await synced));
        kinds.learn(object);
        done++;
      }
      this.telemetry.track('kubernetesSyncResources', event);
      return results;
    } catch (failure: unknown) {
      const error = withoutQuotes(failure);
      this.telemetry.track('kubernetesSyncResources', { ...event, error: describeFailure(error) });
      const failed = objects[done];
      if (!failed || objects.length === 1) throw error;
      const { kind, metadata } = failed;
      const progress = `This stopped at ${kind} "${metadata.name ?? metadata.generateName}": ${done} of ${objects.length} objects were done before, the others were not.`;
      throw new Error(`${messageOf(error)}\n${progress}`, { cause: error });
    }
  }
}

/** Does to an object what the user has done to its text, and nothing if that is nothing. */
async function editOne(
  client: ClusterClient,
  kinds: KindsOfCluster,
  before: Manifest,
  after: Manifest,
): Promise<KubernetesObject[]> {
  const location = locate(await kinds.locate(after, 'default'), after);
  const present = await client.request<Present>(location);
  const changed = await changeObject(client, location, present, { isEdited: true }, current => {
    if (current.metadata.uid !== before.metadata.uid) {
      throw new ReplacedError(before.kind, String(before.metadata.name));
    }
    const { merged, conflicts } = mergeChanges(
      withoutServerFields(before),
      withoutServerFields(after),
      current,
    );
    if (conflicts.length > 0) throw new Error(describeConflicts(conflicts));
    return merged;
  });
  return changed ? [changed] : [];
}

/**
 * Makes an object what it has to become of what it is by then, and answers nothing if it is that already.
 *
 * @param isEdited whether the user had the whole text before him, so that nothing of it may change meanwhile. Otherwise only lists
 * may not, which are sent whole: some objects change faster than a slow line can follow.
 */
async function changeObject(
  client: ClusterClient,
  location: string,
  first: Present,
  { isEdited }: { isEdited: boolean },
  merge: (current: Manifest) => Fields,
): Promise<KubernetesObject | undefined> {
  let current = first;
  for (let tries = 1; ; tries++) {
    const patch = createMergePatch(current, merge(current));
    if (!Object.keys(patch).length) return undefined;
    const { uid, resourceVersion } = current.metadata;
    const version = (isEdited || hasList(patch)) && { resourceVersion };
    const body = { ...patch, metadata: { ...Object(patch.metadata), uid, ...version } };
    try {
      const options = { query: WRITE, body, contentType: 'application/merge-patch+json' };
      return await client.request<KubernetesObject>(location, { method: 'PATCH', ...options });
    } catch (error: unknown) {
      // Somebody was faster: what is sent must be made of what the object is now. Another one can have taken its name, too.
      const isOutdated =
        error instanceof ClusterError &&
        (error.reason === 'Conflict' || error.message.includes('metadata.uid: '));
      if (!isOutdated || tries === MOST_TRIES) throw error;
      current = await client.request<Present>(location);
    }
  }
}

/** Around the reason, clusters repeat parts of the object or all of it, with what a secret holds. */
function withoutQuotes(error: unknown): unknown {
  if (!(error instanceof ClusterError)) return error;
  const { status, reason, cause } = error;
  const message = error.message
    .replace(/, error found in #\d+ byte of .*$/s, '')
    .replace(/^ "" is invalid: patch: Invalid value: .*": /s, '');
  return new ClusterError(withoutObjects(message), { status, reason, cause });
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

/** Whether one is the other's text, whatever else was changed in it. */
function isSame(one: Manifest, other: Manifest): boolean {
  const identify = ({ apiVersion, kind, metadata: { name, namespace, uid } }: Manifest) =>
    [apiVersion, kind, namespace, name, uid].join('/');
  return one.metadata.uid !== undefined && identify(one) === identify(other);
}

async function syncOne(
  client: ClusterClient,
  kinds: KindsOfCluster,
  given: Manifest,
  action: Action,
  defaultNamespace = 'default',
): Promise<KubernetesObject[]> {
  const place = await kinds.locate(given, defaultNamespace);
  const wanted = prepare(given, place.namespace);
  const location = locate(place, given);
  const isNamed = location !== place.collection;
  const isBuiltIn = BUILT_IN.test(given.apiVersion);
  const found = isNamed ? await find(client, location) : undefined;
  if (!found) {
    try {
      const all = withFittingAnnotations(wanted);
      const body = action === 'apply' && isBuiltIn ? withoutEmptyFields(all) : all;
      const creation = { method: 'POST', query: WRITE, body } as const;
      return [await client.request<KubernetesObject>(place.collection, creation)];
    } catch (error: unknown) {
      const isThere = isNamed && error instanceof ClusterError && error.reason === 'AlreadyExists';
      if (!isThere) throw error;
    }
  }
  if (action === 'create') return [];
  // Who may create but not read hears that here.
  const present = found ?? (await client.request<Present>(location));
  const changed = await changeObject(client, location, present, { isEdited: false }, current =>
    withFittingAnnotations(mergeManifest([readLastApplied(current), wanted, current], isBuiltIn)),
  );
  return [changed ?? present];
}

/** Where the object is, or where it will be when the cluster gives it a name. */
function locate({ collection }: { collection: string }, { metadata }: Manifest): string {
  return metadata.name === undefined ? collection : collection + apiPath`/${String(metadata.name)}`;
}

async function find(client: ClusterClient, location: string): Promise<Present | undefined> {
  try {
    return await client.find(location);
  } catch (error: unknown) {
    // Who may not read it may still be allowed to create it.
    if (error instanceof ClusterError && error.status === 403) return undefined;
    throw error;
  }
}
