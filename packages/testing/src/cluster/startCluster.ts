import { readFile } from 'node:fs/promises';
import { loadAll } from 'js-yaml';
import { ClusterControllers } from './ClusterControllers.ts';
import type { WrittenObject } from './ClusterObjects.ts';
import { type ClusterOptions, TestCluster } from './TestCluster.ts';

/**
 * Starts a small, lively cluster: a bit of everything, with pods that run, print, fail, and come back. Whoever starts it ends
 * it:
 *
 *     const cluster = await startCluster();
 *     await writeKubeconfig(path, { demo: { cluster } });
 *     …
 *     await cluster.dispose();
 */
export async function startCluster(options?: ClusterOptions): Promise<TestCluster> {
  const cluster = await TestCluster.start(options);
  const objects = loadAll(await readFile(new URL('smallCluster.yaml', import.meta.url), 'utf-8'));
  for (const object of objects) cluster.put(object as WrittenObject);
  const controllers = new ClusterControllers(cluster);
  cluster.onDispose(() => controllers.dispose());
  return cluster;
}
