/*
 * Sets up a real KubernetesClient against in-process test clusters. One TestCluster is started per
 * named context, and a kubeconfig that points at them is written to `.kube/config` in a temporary
 * home folder. The client is then built on a test host with that home folder, initialised and
 * refreshed once before it is handed out. Cleanup is registered along the way, and Vitest runs
 * such callbacks in reverse order, so the client goes before the clusters it talks to.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { ProxyState } from '@velkor-desktop/core-api';
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { HARVIK_KINDS } from '@velkor-desktop/testing/cluster/ResourceKind';
import { TestCluster } from '@velkor-desktop/testing/cluster/TestCluster';
import { writeKubeconfig } from '@velkor-desktop/testing/cluster/writeKubeconfig';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { onTestFinished, vi } from 'vitest';
import { ExperimentalConfigurationManager } from '../../configuration/ExperimentalConfigurationManager.ts';
import { FeatureRegistry } from '../../features/FeatureRegistry.ts';
import { FileSystemMonitoring } from '../../files/FileSystemMonitoring.ts';
import { KubernetesClient } from '../../kubernetes/KubernetesClient.ts';
import { product } from '../../product/product.ts';
import { createTestConfigurationRegistry } from '../createTestConfigurationRegistry.ts';
import { createTestHost } from '../createTestHost.ts';

interface TestContext {
  namespace?: string;
}

/** The application's client in a home folder of its own, with a cluster for each context; all end with the test. */
export async function createTestKubernetesClient<Name extends string>(
  contexts: Record<Name, TestContext>,
  settings: Readonly<Record<string, unknown>> = {},
  proxy?: ProxySettings,
) {
  const homeFolder = await createTemporaryFolder();
  const kubeconfig = join(homeFolder, '.kube', 'config');
  await mkdir(join(homeFolder, '.kube'));
  const clusters = {} as Record<Name, TestCluster>;
  // Clusters start one after the other, and each name is filled in before anything reads it, which
  // is what makes the cast of the empty object above hold.
  for (const name in contexts) {
    const cluster = await TestCluster.start({ kinds: HARVIK_KINDS });
    // Registered right after the start, so that this cluster is stopped even if a later step of
    // the setup throws.
    onTestFinished(() => cluster.dispose());
    clusters[name] = cluster;
    const { namespace } = contexts[name];
    // A context without a namespace, or with an empty one, gets no Namespace object in its
    // cluster.
    if (namespace) cluster.put({ apiVersion: 'v1', kind: 'Namespace', metadata: { name: namespace } });
  }
  const entries = Object.entries<TestContext>(contexts);
  await writeKubeconfig(
    kubeconfig,
    Object.fromEntries(
      entries.map(([name, context]) => [name, { ...context, cluster: clusters[name as Name] }]),
    ),
  );

  const apiSender = new RecordingApiSender();
  const configurationRegistry = await createTestConfigurationRegistry();
  // Settings are stored before the client is constructed, so it finds them from its first read on.
  for (const [key, value] of Object.entries(settings)) {
    await configurationRegistry.updateConfigurationValue(key, value);
  }
  const telemetry = { track: vi.fn() };
  const monitoring = new FileSystemMonitoring();
  const features = new FeatureRegistry(vi.fn(), apiSender);
  const client = new KubernetesClient(
    apiSender,
    configurationRegistry,
    monitoring,
    telemetry,
    new ExperimentalConfigurationManager(configurationRegistry, telemetry),
    features,
    product,
    createTestHost({ homeFolder }),
    { getDataDirectory: () => join(homeFolder, 'data') },
    { proxy, isEnabled: () => proxy !== undefined, getState: () => ProxyState.PROXY_SYSTEM },
    {
      // Runs the work at once and passes its result on. Progress reports are dropped, and nobody
      // keeps the token's source, so the work is not cancelled from here.
      withProgress: async (_options, work) => work({ report: () => {} }, new CancellationTokenSource().token),
    },
  );
  // Registered before the first refresh, so a refresh that fails still cleans up. The client ends
  // before the monitoring that it was given.
  onTestFinished(async () => {
    await client.asyncDispose();
    await monitoring.asyncDispose();
  });
  client.init();
  await client.refresh();
  return { client, clusters, kubeconfig, apiSender, configurationRegistry, features, telemetry };
}
