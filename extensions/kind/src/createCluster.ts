import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import {
  type CancellationToken,
  type ConnectionParameters,
  type ContainerProviderConnection,
  kubernetes,
  type Logger,
  process,
  provider,
  type TelemetryLogger,
  window,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { unlessNoItem } from '@velkor-desktop/system/unlessNoItem';
import { type ClusterSettings, readClusterSettings } from './ClusterSettings.ts';
import { getKindClusterConfig } from './getKindClusterConfig.ts';
import { getKindEnvironment } from './getKindEnvironment.ts';
import { getClusterNameFromConfigFile } from './ingress/getClusterNameFromConfigFile.ts';
import { setupIngressController } from './ingress/setupIngressController.ts';
import { withTemporaryFolder } from './withTemporaryFolder.ts';

const LAST_NODE = 1000;
/** An engine that answers no more is waited for no longer than that. The deletion goes on once it does. */
const LONGEST_DELETION = 60_000;

interface Creation {
  telemetryLogger: TelemetryLogger;
  /** The manifest of the ingress controller. */
  ingressManifest: string;
  logger?: Logger;
  token?: CancellationToken;
}

/** Makes a cluster from the values of the form, and resolves when it can be used. */
export async function createCluster(
  parameters: ConnectionParameters,
  kindCli: string,
  { telemetryLogger, ingressManifest, logger, token }: Creation,
): Promise<void> {
  const settings = readClusterSettings(parameters);
  const { configFile, provider: engineType, httpHostPort, httpsHostPort, ingressController } = settings;
  const began = performance.now();
  let error: unknown;
  try {
    await withTemporaryFolder('kind-cluster-config', folder =>
      runKind(settings, folder, kindCli, logger, token),
    );
    // Also for those who cancel now: the cluster is there already.
    if (ingressController) await setupIngressController(settings, ingressManifest, logger);
  } catch (failure: unknown) {
    error = failure;
    throw new Error(`Failed to create kind cluster. ${messageOf(failure)}`, { cause: failure });
  } finally {
    telemetryLogger.logUsage('createCluster', {
      ...(configFile && { configFile: basename(configFile) }),
      provider: engineType,
      httpHostPort,
      httpsHostPort,
      ingressController,
      // Not its text: kind tells the command that failed, with the proxy's password.
      ...(error !== undefined && { error }),
      duration: performance.now() - began,
    });
  }
}

/** Ends when the application knows the cluster's context. */
async function runKind(
  { configFile, name, httpHostPort, httpsHostPort, controlPlaneImage, provider: type }: ClusterSettings,
  folder: string,
  kindCli: string,
  logger: Logger | undefined,
  token: CancellationToken | undefined,
): Promise<void> {
  const rendered = join(folder, 'kind-cluster-config.yaml');
  await writeFile(rendered, getKindClusterConfig(name, httpHostPort, httpsHostPort, controlPlaneImage));
  const env = getKindEnvironment(await chooseEngine(type, token));
  const kubeconfig = kubernetes.getKubeconfig().fsPath;
  const earlier = await process.exec(kindCli, ['get', 'clusters'], { env, token });
  const args = ['create', 'cluster', '--config', configFile ?? rendered, '--kubeconfig', kubeconfig];
  try {
    await process.exec(kindCli, args, { env, logger, token });
  } catch (error: unknown) {
    // Whatever else fails, kind tidies up itself.
    if (!token?.isCancellationRequested) throw error;
    const clusterName = configFile ? await getClusterNameFromConfigFile(configFile) : name;
    if (!earlier.stdout.split(/\r?\n/).includes(clusterName)) {
      // The engine may still be making a node that kind has asked for.
      await sleep(LAST_NODE);
      // The cluster has no context yet: one of its name in the user's file leads to another engine.
      const deletion = [
        'delete',
        'cluster',
        '--name',
        clusterName,
        '--kubeconfig',
        join(folder, 'kubeconfig'),
      ];
      await Promise.race([
        process.exec(kindCli, deletion, { env, logger }),
        sleep(LONGEST_DELETION, undefined, { ref: false }),
      ]);
    }
    throw error;
  }
  // The application reads it anew now, also where nobody tells of changes to the file.
  await kubernetes.setKubeconfig(kubernetes.getKubeconfig());
}

/** The user's, where several engines of the type run. */
async function chooseEngine(
  type: string,
  token: CancellationToken | undefined,
): Promise<ContainerProviderConnection> {
  const engines = provider
    .getContainerConnections()
    .map(({ connection }) => connection)
    .filter(connection => connection.type === type && connection.status() === 'started');
  const [only, ...others] = engines;
  if (!only) throw new Error(`No ${type} engine is running.`);
  if (others.length === 0) return only;
  const picked = await unlessNoItem(
    window.showQuickPick(
      engines.map(engine => ({ label: engine.displayName ?? engine.name, engine })),
      { placeHolder: 'Select the engine that is to run the Kind cluster' },
      token,
    ),
  );
  if (!picked) throw new Error('Execution cancelled');
  return picked.engine;
}
