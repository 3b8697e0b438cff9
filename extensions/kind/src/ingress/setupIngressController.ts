import { readFile } from 'node:fs/promises';
import { kubernetes, type Logger } from '@velkor-desktop/api';
import { parseAllDocuments } from 'yaml';
import type { ClusterSettings } from '../ClusterSettings.ts';
import { ClusterAccess } from './ClusterAccess.ts';
import { getClusterNameFromConfigFile } from './getClusterNameFromConfigFile.ts';
import { waitForCoreDNSReady } from './waitForCoreDNSReady.ts';

/** Lets a new cluster serve web pages, as soon as it can run the programs for that. */
export async function setupIngressController(
  { configFile, name }: Pick<ClusterSettings, 'configFile' | 'name'>,
  manifest: string,
  logger?: Logger,
): Promise<void> {
  const clusterName = configFile ? await getClusterNameFromConfigFile(configFile) : name;
  const context = `kind-${clusterName}`;
  const cluster = await ClusterAccess.open(kubernetes.getKubeconfig().fsPath, context);
  await waitForCoreDNSReady(cluster, logger);
  const source = configFile ? 'from config file' : 'resources on';
  // In one text: where the log is shown, each one takes the line of the former.
  logger?.log(`Creating ingress controller ${source} namespace: ${clusterName}`);
  // Such manifests give rights to files in octal numbers, and say what is alike only once.
  const documents = parseAllDocuments(await readFile(manifest, 'utf-8'), { version: '1.1' });
  const objects = documents.map(document => document.toJS({ maxAliasCount: -1 }));
  await kubernetes.createResources(context, objects);
}
