/*
 * Builds a kubeconfig from running test clusters and writes it as YAML. Each key of `contexts`
 * names a cluster, a user and a context alike, which is how the three lists refer to each other.
 */
import { writeFile } from 'node:fs/promises';
import { dump } from 'js-yaml';
import type { TestCluster } from './TestCluster.ts';

interface ContextOptions {
  cluster: Pick<TestCluster, 'url' | 'certificate' | 'token'>;
  namespace?: string;
}

/** Writes a context for each cluster; the first one is the current one. */
export async function writeKubeconfig(path: string, contexts: Record<string, ContextOptions>): Promise<void> {
  const entries = Object.entries(contexts);
  const content = {
    apiVersion: 'v1',
    kind: 'Config',
    'current-context': entries[0]?.[0],
    clusters: entries.map(([name, { cluster }]) => ({
      name,
      cluster: {
        server: cluster.url,
        'certificate-authority-data': Buffer.from(cluster.certificate).toString('base64'),
      },
    })),
    users: entries.map(([name, { cluster }]) => ({ name, user: { token: cluster.token } })),
    contexts: entries.map(([name, { namespace }]) => ({
      name,
      context: { cluster: name, user: name, ...(namespace && { namespace }) },
    })),
  };
  // The file holds tokens, so only its owner may read it. The mode takes effect only when this
  // call creates the file.
  await writeFile(path, dump(content), { mode: 0o600 });
}
