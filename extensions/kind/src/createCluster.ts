import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import {
  type CancellationToken,
  type ConnectionParameters,
  type ContainerProviderConnection,
  kubernetes,
  type Logger,
  process,
  provider,
  type TelemetryLogger,
} from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { type ClusterSettings, readClusterSettings } from './ClusterSettings.ts';
import { getKindClusterConfig } from './getKindClusterConfig.ts';
import { getKindEnvironment } from './getKindEnvironment.ts';
import { setupIngressController } from './ingress/setupIngressController.ts';
import { withTemporaryFolder } from './withTemporaryFolder.ts';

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
  const kubeconfig = kubernetes.getKubeconfig().fsPath;
  const args = ['create', 'cluster', '--config', configFile ?? rendered, '--kubeconfig', kubeconfig];
  await process.exec(kindCli, args, { env: getKindEnvironment(type, findOnlyEngine(type)), logger, token });
  // The application reads it anew now, also where nobody tells of changes to the file.
  await kubernetes.setKubeconfig(kubernetes.getKubeconfig());
}

/** Where several engines run, the user has chosen one in the context of the engines' own command-line tool. */
function findOnlyEngine(type: string): ContainerProviderConnection | undefined {
  const [first, ...others] = provider
    .getContainerConnections()
    .map(({ connection }) => connection)
    .filter(connection => connection.type === type && connection.status() === 'started');
  return others.length === 0 ? first : undefined;
}
