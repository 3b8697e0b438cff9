import type { KubernetesObject } from '@kubernetes/client-node';
import { apiPath } from '../client/apiPath.ts';
import type { ClusterClient } from '../client/ClusterClient.ts';

/** The first project that the user sees, or namespace where the projects can't be listed. */
export async function findFirstProject(client: ClusterClient, group: string): Promise<string | undefined> {
  const readFirst = async (path: string): Promise<string | undefined> => {
    const { items } = await client.request<{ items: KubernetesObject[] }>(path, { query: { limit: 1 } });
    return items[0]?.metadata?.name;
  };
  try {
    return await readFirst(apiPath`/apis/${group}/v1/projects`);
  } catch {
    return readFirst('/api/v1/namespaces');
  }
}
