/*
 * Builds the JSON that `ClusterLogin` hands to a login program in its environment, with the
 * cluster's details only if the kubeconfig asks for them.
 */
import { readFile } from 'node:fs/promises';
import type { KubeconfigCluster, LoginProgram } from '../kubeconfig/Kubeconfig.ts';

/** What programs that log in expect to be told, as JSON. */
export async function describeLogin(
  cluster: KubeconfigCluster,
  { apiVersion, provideClusterInfo }: LoginProgram,
): Promise<string> {
  const spec = { interactive: false, ...(provideClusterInfo && { cluster: await describeCluster(cluster) }) };
  return JSON.stringify({ kind: 'ExecCredential', apiVersion, spec });
}

/**
 * Inline data wins over the file, which is read as base64 to have the same form. `JSON.stringify`
 * drops what is undefined.
 */
async function describeCluster(cluster: KubeconfigCluster): Promise<object> {
  const { server, caFile, caData, skipTLSVerify, tlsServerName, proxyUrl, loginConfig } = cluster;
  return {
    server,
    'certificate-authority-data': caData ?? (caFile && (await readFile(caFile, 'base64'))),
    'insecure-skip-tls-verify': skipTLSVerify,
    'tls-server-name': tlsServerName,
    'proxy-url': proxyUrl,
    config: loginConfig,
  };
}
