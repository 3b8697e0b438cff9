import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';

const NOT_FOUND = 404;
const CONFLICT = 409;

/**
 * Deletes an object with what belongs to it. Of one that is gone already, what is wanted is so. Answers whether its name is still
 * free of others, to which nothing happens.
 */
export async function deleteObject(client: ClusterClient, path: string, uid: string): Promise<boolean> {
  // Unless it is told so, the cluster leaves the pods of a job behind.
  const body = { propagationPolicy: 'Background', preconditions: { uid } };
  try {
    await client.request(path, { method: 'DELETE', body });
    return true;
  } catch (error: unknown) {
    if (!(error instanceof ClusterError)) throw error;
    if (error.status === NOT_FOUND) return true;
    if (error.status === CONFLICT) return false;
    throw error;
  }
}
