import { Disposable } from '@velkor-desktop/core-api/events/Disposable';

/** Adds an item to a list until the result is disposed. */
export function listItem<Item>(list: Item[], item: Item): Disposable {
  list.push(item);
  return Disposable.create(() => {
    const index = list.indexOf(item);
    if (index >= 0) list.splice(index, 1);
  });
}

/** Puts a value into a map until the result is disposed. */
export function mapEntry<Key, Value>(map: Map<Key, Value>, key: Key, value: Value): Disposable {
  map.set(key, value);
  return Disposable.create(() => map.delete(key));
}
