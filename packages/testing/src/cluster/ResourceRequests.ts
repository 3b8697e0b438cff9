/*
 * Answers reads, writes, deletions and watches of a cluster's objects once the path has been
 * resolved to a target. An answer is a code and a body to send; a watch has no body, since it
 * writes to the response itself and goes on with each change. Written objects are decoded,
 * compared with the place in the path and then handed to the store of objects. What is left of a
 * list read in parts stays here under a random token, together with the version of its first part.
 */
import { randomBytes } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { V1DeleteOptions } from '@kubernetes/client-node';
import { ClusterFailure } from './ClusterFailure.ts';
import type { ClusterObject, ClusterObjects, WrittenObject } from './ClusterObjects.ts';
import type { ClusterRequest } from './ClusterRequest.ts';
import { checkObject } from './checkObject.ts';
import { decodeObject } from './decodeObject.ts';
import { patchObject } from './patchObject.ts';
import { apiVersionOf, NAMESPACES, type ResourceKind } from './ResourceKind.ts';
import { selectObjects } from './selectObjects.ts';

/** What a request is about. */
export interface Target {
  kind: ResourceKind;
  /**
   * Undefined for kinds of the whole cluster, and when a request is about all namespaces.
   */
  namespace?: string;
  name?: string;
  subresource?: string;
}

/** Answers what a cluster is asked about its objects. */
export class ResourceRequests {
  readonly #objects: ClusterObjects;
  /** What is left of lists that are read in parts. */
  readonly #continued = new Map<string, { version: number; objects: ClusterObject[] }>();

  constructor(objects: ClusterObjects) {
    this.#objects = objects;
  }

  /** Without an answer when the response goes on. */
  answer(request: ClusterRequest, target: Target, response: ServerResponse): [number, unknown] {
    const { method, query, body } = request;
    const { kind, namespace, name } = target;
    const isDryRun = query.has('dryRun');
    // Only `#create` can stop before it stores something; a PUT or DELETE would change the objects
    // in spite of the flag.
    if (isDryRun && method !== 'POST') {
      throw new ClusterFailure(400, 'BadRequest', 'this cluster makes dry runs of creations only');
    }
    // A watch is a GET too, so it has to be recognised before the plain reads or it would be
    // answered with a list.
    if (isWatch(request, target)) return [200, this.#watch(request, target, response)];
    if (method === 'GET') {
      return [200, name ? this.#objects.get(kind, name, namespace) : this.#list(query, target)];
    }
    if (method === 'POST') {
      const created = decodeObject(body as ClusterObject, kind, query.get('fieldValidation'));
      return [201, this.#create(created, target, isDryRun)];
    }
    if (method === 'DELETE') return [200, this.#delete(body as V1DeleteOptions | undefined, query, target)];
    return [200, this.#change(request, target)];
  }

  #list(query: URLSearchParams, { kind, namespace }: Target): unknown {
    // A missing limit and `limit=0` both become infinity: the whole list is sent and nothing is
    // left over.
    const limit = Number(query.get('limit') ?? 0) || Number.POSITIVE_INFINITY;
    const token = query.get('continue');
    let rest = token ? this.#continued.get(token) : undefined;
    if (token && !rest) {
      throw new ClusterFailure(
        410,
        'Expired',
        'The provided continue parameter is too old to display a consistent list result.',
      );
    }
    // The selection and its version are taken once, for the first part. Objects that are added
    // before the next part is read don't appear in it, and a watch from this version tells of
    // them.
    rest ??= {
      version: this.#objects.version,
      objects: this.#objects.list(kind, namespace).filter(selectObjects(query)),
    };
    // With a limit of 2 and the objects a, b and c this leaves c: the answer gets a token and a
    // remainingItemCount of 1. The last part has neither, since JSON leaves out what is undefined.
    const objects = rest.objects.slice(limit);
    const continued = objects.length ? randomBytes(16).toString('hex') : undefined;
    if (continued) this.#continued.set(continued, { ...rest, objects });
    const metadata = {
      resourceVersion: String(rest.version),
      continue: continued,
      remainingItemCount: objects.length || undefined,
    };
    const head = { kind: `${kind.kind}List`, apiVersion: apiVersionOf(kind), metadata };
    const items = rest.objects.slice(0, limit).map(object => textInList(object, kind));
    // Cuts the closing brace off the head and appends the items, which are JSON text already, so
    // that they needn't be serialized again.
    return `${JSON.stringify(head).slice(0, -1)},"items":[${items.join(',')}]}`;
  }

  #watch({ query }: ClusterRequest, { kind, namespace }: Target, response: ServerResponse): undefined {
    const selects = selectObjects(query);
    const isShown = (object?: ClusterObject): boolean =>
      Boolean(object && (!namespace || object.metadata.namespace === namespace) && selects(object));
    const write = (type: string, object: unknown): void =>
      void response.write(`${JSON.stringify({ type, object })}\n`);
    response.writeHead(200, { 'content-type': 'application/json' });
    // Node holds headers back until the first content, so a client would otherwise hear nothing
    // until something changes.
    response.flushHeaders();

    const version = Number(query.get('resourceVersion') ?? 0);
    const missed = version ? this.#objects.changesSince(version) : [];
    // An empty list of changes is truthy and passes. The 200 has gone out already, so the refusal
    // has to come as an event in the stream.
    if (!missed) {
      const message = `too old resource version: ${version} (${this.#objects.version})`;
      write('ERROR', new ClusterFailure(410, 'Expired', message).status);
      return void response.end();
    }
    // Tells a change as this selection sees it. When a patch takes away the label that is selected
    // by, wasBefore is true and isNow false, so DELETED is written although the object still
    // exists; one that begins to match is told as ADDED.
    const tell: Parameters<ClusterObjects['onChange']>[0] = change => {
      if (change.kind !== kind) return;
      const [isNow, wasBefore] = [isShown(change.object), isShown(change.previous)];
      if (change.type === 'DELETED' ? isNow : !isNow && wasBefore) write('DELETED', change.object);
      else if (change.type !== 'DELETED' && isNow) write(wasBefore ? 'MODIFIED' : 'ADDED', change.object);
    };
    // Without a version, or with 0, the watch begins with the objects that are there now.
    if (!version) {
      for (const object of this.#objects.list(kind, namespace)) if (selects(object)) write('ADDED', object);
    }
    for (const change of missed) tell(change);
    // Everything since the missed changes were read runs without an await, so no change can slip
    // in between them and this listener.
    const stop = this.#objects.onChange(tell);

    const seconds = Number(query.get('timeoutSeconds') ?? 0) || 1800;
    const end = setTimeout(() => {
      const metadata = { resourceVersion: String(this.#objects.version), creationTimestamp: null };
      if (query.get('allowWatchBookmarks') === 'true') {
        write('BOOKMARK', { kind: kind.kind, apiVersion: apiVersionOf(kind), metadata });
      }
      response.end();
    }, seconds * 1000);
    // Comes after `response.end()` as well as when the client leaves, so the timer and the
    // listener go away in both cases.
    response.on('close', () => {
      clearTimeout(end);
      stop();
    });
  }

  #create(object: ClusterObject, target: Target, isDryRun: boolean): ClusterObject {
    const { kind, namespace } = target;
    this.#checkPlace(object, target);
    if (namespace && !this.#objects.find(NAMESPACES, namespace)) {
      throw new ClusterFailure(404, 'NotFound', `namespaces "${namespace}" not found`, {
        name: namespace,
        kind: 'namespaces',
      });
    }
    const { status, ...written } = object;
    if (written.metadata?.name) checkObject({ ...written, kind: kind.kind });
    if (written.metadata?.resourceVersion) {
      throw new ClusterFailure(
        500,
        'InternalError',
        'resourceVersion should not be set on objects to be created',
      );
    }
    // Stands behind the checks above, so that a dry run is refused for the same reasons as a real
    // creation, and ahead of the store.
    if (isDryRun) {
      this.#objects.checkIsFree(kind, written.metadata.name, namespace);
      return object;
    }
    // A usual kind loses the status that was sent with it, and a Pod begins as Pending; custom
    // kinds keep theirs.
    const begun = kind.kind === 'Pod' ? { ...written, status: { phase: 'Pending' } } : written;
    return this.#objects.create(kind, kind.isCustom ? object : begun, namespace);
  }

  #checkPlace({ metadata }: WrittenObject, { namespace, name }: Target): void {
    const refuse = (what: string, given: string, asked = ''): never => {
      const message = `the ${what} of the object (${given}) does not match the ${what} on the request (${asked})`;
      throw new ClusterFailure(400, 'BadRequest', message);
    };
    // What the object leaves out is no contradiction; only a value that differs from the path is
    // refused.
    if (metadata?.namespace && metadata.namespace !== namespace) {
      refuse('namespace', metadata.namespace, namespace);
    }
    if (name && metadata?.name && metadata.name !== name) refuse('name', metadata.name, name);
  }

  #change({ method, body, contentType, query }: ClusterRequest, target: Target): ClusterObject {
    const { kind, namespace, name = '', subresource } = target;
    const previous = this.#objects.get(kind, name, namespace);
    const written = method === 'PUT' ? body : patchObject(previous, body, contentType, kind.isCustom);
    const changed = decodeObject(
      written as ClusterObject,
      kind,
      query.get('fieldValidation'),
      method === 'PATCH',
    );
    this.#checkPlace(changed, target);
    const { uid } = previous.metadata;
    // The uid tells an object from a later one of the same name. A patch that would change it is
    // invalid, while a PUT with another one is a conflict.
    if (changed.metadata.uid && changed.metadata.uid !== uid) {
      if (method === 'PATCH') {
        const reason = `metadata.uid: Invalid value: "${changed.metadata.uid}": field is immutable`;
        throw new ClusterFailure(422, 'Invalid', `${kind.kind} "${name}" is invalid: ${reason}`);
      }
      const message = `Precondition failed: UID in precondition: ${changed.metadata.uid}, UID in object meta: ${uid}`;
      throw new ClusterFailure(409, 'Conflict', message, { name, kind: kind.plural });
    }
    // Everything but the status comes from the previous object, so a spec in the same body has no
    // effect.
    if (subresource === 'status') {
      return this.#objects.replace(kind, previous, { ...previous, status: changed.status });
    }
    const hasStatus = kind.subresources?.includes('status');
    // The counterpart of the case above: a plain write can't change a status that has a
    // subresource of its own.
    const kept = hasStatus ? { ...changed, status: previous.status } : changed;
    checkObject({ ...kept, kind: kind.kind }, previous);
    return this.#objects.replace(kind, previous, kept);
  }

  #delete(
    options: V1DeleteOptions | undefined,
    query: URLSearchParams,
    { kind, namespace, name }: Target,
  ): unknown {
    const grace = query.get('gracePeriodSeconds');
    const propagationPolicy = query.get('propagationPolicy') ?? undefined;
    // Options in the body come last and win over the query. A grace of 0 isn't lost, because
    // `grace` is still the text "0" here, which is truthy.
    const chosen = { propagationPolicy, ...(grace && { gracePeriodSeconds: Number(grace) }), ...options };
    if (name) {
      const object = this.#objects.delete(kind, this.#objects.get(kind, name, namespace), chosen);
      // An object that can still be found has only begun to go and is returned itself; a Status is
      // the answer once it is gone.
      if (this.#objects.find(kind, name, namespace)) return object;
      const details = { name, kind: kind.plural, uid: object.metadata.uid };
      return { kind: 'Status', apiVersion: 'v1', metadata: {}, status: 'Success', details };
    }
    const objects = this.#objects.list(kind, namespace).filter(selectObjects(query));
    for (const object of objects) this.#objects.delete(kind, object, chosen);
    return { kind: `${kind.kind}List`, apiVersion: apiVersionOf(kind), metadata: {}, items: objects };
  }
}

export const isWatch = ({ method, query }: ClusterRequest, { name }: Target): boolean =>
  method === 'GET' && !name && ['true', '1'].includes(query.get('watch') ?? '');

/**
 * The weak keys let a text go together with its object. This relies on objects being replaced and
 * not changed in place: one that was changed would go on showing its old text.
 */
const texts = new WeakMap<ClusterObject, string>();

/** In lists, objects of the usual kinds don't say what they are. Lists of thousands are sent often while hardly any differs. */
function textInList(object: ClusterObject, { isCustom }: ResourceKind): string {
  const { apiVersion, kind, ...fields } = object;
  const content = texts.get(object) ?? JSON.stringify(isCustom ? object : fields);
  texts.set(object, content);
  return content;
}
