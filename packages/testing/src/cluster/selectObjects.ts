/*
 * Turns the two selector parameters of a request into one predicate over cluster objects. Each
 * parameter is split at its commas, each part becomes a condition, and an object must meet them
 * all, so a missing or blank selector lets everything through.
 */
import type { ClusterObject } from './ClusterObjects.ts';

type Condition = (object: ClusterObject) => boolean;

/** What the parameters `labelSelector` and `fieldSelector` of a list or watch choose. */
export function selectObjects(query: URLSearchParams): Condition {
  const labels = split(query.get('labelSelector')).map(selectByLabel);
  const fields = split(query.get('fieldSelector')).map(selectByField);
  return object => [...labels, ...fields].every(condition => condition(object));
}

/** Commas part the conditions, except those within the brackets of a set. */
const split = (selector: string | null): string[] =>
  (selector ?? '').split(/,(?![^(]*\))/).filter(condition => condition.trim());

function selectByLabel(condition: string): Condition {
  const [, label = '', operator, list = ''] =
    /^\s*([^\s=!]+)\s+(in|notin)\s+\((.*)\)\s*$/.exec(condition) ?? [];
  if (operator) {
    const values = list.split(',').map(value => value.trim());
    // A missing label reads as an empty string, so `env notin (a,b)` also holds for an object
    // without `env`.
    return ({ metadata }) => values.includes(metadata.labels?.[label] ?? '') === (operator === 'in');
  }
  // Has to come before the test for presence: `env!=prod` has an equals sign, whereas `env` and
  // `!env` have none.
  if (condition.includes('=')) return compare(condition, (object, key) => object.metadata.labels?.[key]);
  const isAbsent = condition.trim().startsWith('!');
  const key = condition.trim().replace('!', '');
  return ({ metadata }) => (metadata.labels?.[key] === undefined) === isAbsent;
}

const selectByField = (condition: string): Condition =>
  compare(condition, (object, path) =>
    path.split('.').reduce<unknown>((value, field) => Object(value)[field], object),
  );

function compare(condition: string, read: (object: ClusterObject, key: string) => unknown): Condition {
  const [key = '', value = ''] = condition.split(/!=|==?/).map(part => part.trim());
  const isEqual = !condition.includes('!=');
  // Values are compared as text, and a missing one counts as empty: `status.phase!=Running` holds
  // for an object without a phase.
  return object => (String(read(object, key) ?? '') === value) === isEqual;
}
