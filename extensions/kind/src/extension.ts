/*
 * Wires the extension together when the application starts it. A provider, the access to the
 * `kind` program, the list of clusters, the factory and the image handler are built in the order
 * in which they need each other. From then on, events of providers, connections and containers
 * trigger a new search for clusters, and changes of engines also update the registration of the
 * factory. The two commands lead to the page of tools and push an image into a cluster.
 */
import { join } from 'node:path';
import {
  commands,
  containerEngine,
  type ExtensionContext,
  env,
  navigation,
  ProgressLocation,
  provider,
  window,
} from '@velkor-desktop/api';
import { ClusterFactory } from './ClusterFactory.ts';
import { ImageHandler, isListedImage } from './ImageHandler.ts';
import { KindCli } from './KindCli.ts';
import { KindClusters } from './KindClusters.ts';

const emptyConnectionMarkdownDescription = `Kind is a Kubernetes utility for running local clusters using single-container "nodes", providing an easy way to create and manage Kubernetes environments for development and testing.

More information: [kind.sigs.k8s.io](https://kind.sigs.k8s.io)`;

/**
 * Neither the program nor the engines are waited for: the application shows its first lists only once the extensions have
 * started.
 */
export function activate({ extensionUri, storagePath, subscriptions }: ExtensionContext): void {
  const telemetryLogger = env.createTelemetryLogger();
  const kindProvider = provider.createProvider({
    name: 'Kind',
    id: 'kind',
    status: 'unknown',
    images: { icon: './icon.png', logo: { dark: './logo-dark.png', light: './logo-light.png' } },
    emptyConnectionMarkdownDescription,
  });
  const cli = new KindCli(storagePath, kindProvider);
  const clusters = new KindClusters(kindProvider, cli);
  const ingressManifest = join(extensionUri.fsPath, 'contour.yaml');
  const factory = new ClusterFactory(kindProvider, cli, telemetryLogger, ingressManifest);
  const images = new ImageHandler(cli, clusters);

  // Which engines there are decides both whether clusters can be created and which ones are shown,
  // so both are renewed together. The search isn't awaited, as the events have no use for its
  // result.
  const update = (): void => {
    factory.updateKubernetesFactoryRegistration();
    void clusters.searchKindClusters();
  };
  subscriptions.push(
    clusters,
    factory,
    provider.onDidUpdateProvider(update),
    provider.onDidUpdateContainerConnection(update),
    provider.onDidRegisterContainerConnection(update),
    provider.onDidUnregisterContainerConnection(update),
    containerEngine.onEvent(({ Type, status }) => {
      // Health checks come every few seconds, and change no cluster.
      const isCheck = /^(exec_|health_status)/.test(status);
      if (Type === 'container' && !isCheck) void clusters.searchKindClusters();
    }),
  );
  // Engines that were connected before the subscriptions above raise no event any more, so the
  // first look has to be started here.
  update();
  console.log('kind extension is active');

  commands.registerCommand('kind.install', () => navigation.navigateToCliTools());
  // The argument comes from whoever runs the command and can be anything, so it is unknown until
  // `isListedImage` has narrowed it. Usage is logged before that check and thus counts refused
  // calls too.
  commands.registerCommand('kind.image.move', async (image?: unknown) => {
    telemetryLogger.logUsage('moveImage');
    if (!isListedImage(image)) throw new Error('Image selection not supported yet');
    const title = `Loading ${image.name} to kind.`;
    // The task is shown as running until the promise of `moveImage` settles.
    await window.withProgress({ location: ProgressLocation.TASK_WIDGET, title }, () =>
      images.moveImage(image),
    );
  });
}

export function deactivate(): void {
  console.log('stopping kind extension');
}
