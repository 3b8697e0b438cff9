import { isDeepStrictEqual } from 'node:util';
import { type Fields, isFields } from './createMergePatch.ts';
import {
  areAllKnown,
  indexEntries,
  mapVersions,
  mergeOrder,
  type Parts,
  type Versions,
} from './objectParts.ts';
import { withoutEmptyFields } from './withoutEmptyFields.ts';

/** Of their fields only one may be there, so that a new one takes the others' place. */
const ALTERNATIVES = ['strategy', 'volumes'];

/** Where no former manifest tells whose a port's other protocol is, that of the new one takes its place. */
const hasNumberOf = (port: string, others: Parts): boolean =>
  [...others.keys()].some(other => other.split('/')[0] === port.split('/')[0]);

/**
 * What an object becomes when a manifest is applied to it: it gets what the manifest says, loses what only the former one has said,
 * and keeps what the cluster and others have set.
 * @param isBuiltIn whether the entries of lists are merged, and a field without a value is to go. Lists of custom kinds are replaced,
 * and there, such a field can mean something.
 */
export function mergeManifest(versions: Versions<Fields>, isBuiltIn: boolean): Fields {
  const merge = (name: string, [former, wanted, current]: Versions<unknown>): unknown => {
    if (wanted === undefined) return former === undefined ? current : undefined;
    if (wanted === null && isBuiltIn) return undefined;
    if (isFields(wanted) && isFields(current)) {
      const merged = mergeFields([isFields(former) ? former : {}, wanted, current]);
      if (!isBuiltIn || !ALTERNATIVES.includes(name) || isDeepStrictEqual(merged, current)) return merged;
      return Object.fromEntries(Object.entries(merged).filter(([field]) => field in wanted));
    }
    const lists = mapVersions([former ?? [], wanted, current], list => indexEntries(name, list));
    if (!isBuiltIn) return wanted;
    if (!areAllKnown(lists)) return withoutEmptyFields(wanted);
    const [, entries] = lists;
    const isKept = (key: string): boolean =>
      former !== undefined || name !== 'ports' || entries.has(key) || !hasNumberOf(key, entries);
    return mergeParts(lists, () => name).flatMap(([key, entry]) => (isKept(key) ? [entry] : []));
  };

  const mergeFields = (fields: Versions<Fields>): Fields => {
    const parts = mapVersions(fields, each => new Map(Object.entries(each)));
    return Object.fromEntries(mergeParts(parts, name => name));
  };

  const mergeParts = (parts: Versions<Parts>, nameOf: (key: string) => string): [string, unknown][] => {
    const [, wanted, current] = parts;
    return mergeOrder([current, wanted, current]).flatMap(key => {
      const value = merge(
        nameOf(key),
        mapVersions(parts, each => each.get(key)),
      );
      return value === undefined ? [] : [[key, value]];
    });
  };

  return mergeFields(versions);
}
