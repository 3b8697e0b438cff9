import { readonly, writable } from 'svelte/store';
import type { KubernetesRow } from './KubernetesRow.ts';

const statuses = writable<ReadonlyMap<string, string>>(new Map());

/**
 * What is being done to objects, by their uid. It stays until the object is gone, since the cluster has only begun with it when
 * it answers; an object that comes in its place has a uid of its own.
 */
export const kubernetesActionStatuses = readonly(statuses);

/** Has an object show what is being done to it, until the returned function is called. */
export function showKubernetesAction({ uid }: KubernetesRow, status: string): () => void {
  statuses.update(known => new Map(known).set(uid, status));
  return () => statuses.update(known => new Map([...known].filter(([other]) => other !== uid)));
}

/** Does something that ends an object, which shows the status meanwhile. Answers with the failure, if there was one. */
export async function runKubernetesAction(
  row: KubernetesRow,
  status: string,
  action: () => Promise<unknown>,
): Promise<Error | undefined> {
  const end = showKubernetesAction(row, status);
  try {
    await action();
    return undefined;
  } catch (error: unknown) {
    end();
    return error instanceof Error ? error : new Error(String(error));
  }
}

export function withActionStatus<Row extends KubernetesRow>(
  row: Row,
  actionStatuses: ReadonlyMap<string, string>,
): Row {
  const status = actionStatuses.get(row.uid);
  // The table keeps what is selected.
  return status === undefined ? row : { ...row, status, selected: undefined };
}
