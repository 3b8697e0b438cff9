/*
 * Checks an object just before it is accepted and throws a `ClusterFailure` with status 422 at the
 * first rule it breaks. The name rule holds for each kind; the rest concerns pods alone. Passing
 * `previous` turns the check from creation into update, where both specs are reduced to a
 * canonical text of their unchangeable parts and compared. Nothing is returned or altered.
 */
import { ClusterFailure } from './ClusterFailure.ts';
import type { ClusterObject } from './ClusterObjects.ts';

interface PodSpec {
  containers?: Container[];
  initContainers?: Container[];
  ephemeralContainers?: Container[];
  volumes?: { name: string }[];
  tolerations?: unknown;
  activeDeadlineSeconds?: unknown;
  terminationGracePeriodSeconds?: unknown;
}

interface Container {
  name: string;
  image?: string;
  volumeMounts?: { name: string }[];
}

/** Refuses what a cluster refuses in objects that people write. */
export function checkObject(object: ClusterObject, previous?: ClusterObject): void {
  const { kind, metadata } = object;
  // Throws rather than collects, so the order of the checks decides which one of several problems
  // is reported.
  const refuse = (field: string, message: string): never => {
    const causes = [{ reason: 'FieldValueInvalid', field, message }];
    const text = `${kind} "${metadata.name}" is invalid: ${field}: ${message}`;
    throw new ClusterFailure(422, 'Invalid', text, { name: metadata.name, kind, causes });
  };
  // Both ends must be a lowercase letter or a digit: "a" and "web-1.x" pass, while "web-", "Web"
  // and an empty name are refused.
  if (!/^[a-z0-9]([-.a-z0-9]*[a-z0-9])?$/.test(metadata.name)) {
    refuse(
      'metadata.name',
      `Invalid value: "${metadata.name}": a lowercase RFC 1123 subdomain must consist of lower case alphanumeric characters, '-' or '.', and must start and end with an alphanumeric character`,
    );
  }
  if (kind !== 'Pod') return;

  const { containers = [], volumes = [], ...spec }: PodSpec = object.spec ?? {};
  if (!containers.length) refuse('spec.containers', 'Required value');
  if (!previous && spec.ephemeralContainers?.length) {
    refuse('spec.ephemeralContainers', 'Forbidden: cannot be set on create');
  }
  // A missing `volumeMounts` counts as empty. The two indexes go into the field path, for example
  // `spec.containers[0].volumeMounts[1].name`.
  for (const [index, { volumeMounts = [] }] of containers.entries()) {
    for (const [mountIndex, { name }] of volumeMounts.entries()) {
      if (!volumes.some(volume => volume.name === name)) {
        refuse(`spec.containers[${index}].volumeMounts[${mountIndex}].name`, `Not found: "${name}"`);
      }
    }
  }
  // `containers` and `volumes` were taken out of `spec` above, so they are put back to compare
  // whole specs.
  if (previous && fixedPart({ containers, volumes, ...spec }) !== fixedPart(previous.spec ?? {})) {
    refuse(
      'spec',
      'Forbidden: pod updates may not change fields other than `spec.containers[*].image`,`spec.initContainers[*].image`,`spec.activeDeadlineSeconds`,`spec.tolerations` (only additions to existing tolerations),`spec.terminationGracePeriodSeconds` (allow it to be set to 1 if it was previously negative)',
    );
  }
}

/** All that must stay as it was when the pod was created. */
function fixedPart({ containers = [], initContainers = [], volumes = [], ...spec }: PodSpec): string {
  const { tolerations, activeDeadlineSeconds, terminationGracePeriodSeconds, ...others } = spec;
  const withoutImage = ({ image, ...container }: Container): object => container;
  const fixed = {
    ...others,
    volumes,
    containers: containers.map(withoutImage),
    initContainers: initContainers.map(withoutImage),
  };
  return JSON.stringify(sortFields(fixed));
}

/**
 * `JSON.stringify` keeps insertion order, so without sorting `{b, a}` and `{a, b}` would count as
 * a change. Lists keep their order, which means that reordering containers is a change.
 */
const sortFields = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(sortFields);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value)
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([field, part]) => [field, sortFields(part)]),
  );
};
