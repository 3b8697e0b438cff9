/*
 * Moves an image from its engine into a Kind cluster by way of a tar archive. moveImage() makes
 * sure that the kind program exists, settles on a started cluster, saves the image into a
 * temporary folder and has kind load it from there. Meanwhile the image's id stands in a context
 * value, which is published when the transfer begins and again when it ends, whether it succeeds
 * or fails.
 */
import { join } from 'node:path';
import { containerEngine, context, window } from '@velkor-desktop/api';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { unlessNoItem } from '@velkor-desktop/system/unlessNoItem';
import type { KindCli } from './KindCli.ts';
import type { KindConnection } from './KindConnection.ts';
import { withTemporaryFolder } from './withTemporaryFolder.ts';

/** What the images list says of an image. */
interface ListedImage {
  id: string;
  engineId: string;
  name: string;
  tag?: string;
}

/** Copies images from engines into clusters, which then needn't pull them. */
export class ImageHandler {
  /** By the ids of the images, with one entry for each transfer. The images list reads it. */
  #imagesPushInProgress: readonly string[] = [];

  constructor(
    private readonly cli: Pick<KindCli, 'find' | 'runFor'>,
    private readonly clusters: { readonly registeredKubernetesConnections: readonly KindConnection[] },
  ) {}

  /** Lets the user choose where there are several clusters. */
  async moveImage(image: ListedImage): Promise<void> {
    this.#publish([...this.#imagesPushInProgress, image.id]);
    try {
      if (!(await this.cli.find())) {
        throw new Error(`Unable to push image ${image.name}. No kind cli detected`);
      }
      const cluster = await this.#chooseCluster();
      // Without a pick there is no cluster, and the transfer ends quietly instead of failing.
      if (cluster) await this.#push(image, cluster);
    } finally {
      // Reads the list afresh, as other transfers may have changed it, and takes out one entry,
      // not every equal id: when one of two transfers of a ends, [a, b, a] becomes [b, a], so a
      // still shows as in progress.
      this.#publish(this.#imagesPushInProgress.toSpliced(this.#imagesPushInProgress.indexOf(image.id), 1));
    }
  }

  async #chooseCluster(): Promise<KindConnection | undefined> {
    const started = this.clusters.registeredKubernetesConnections.filter(
      ({ cluster }) => cluster.status === 'started',
    );
    if (started.length === 0) throw new Error('No Kind clusters to push to');
    if (started.length === 1) return started[0];
    const picked = await unlessNoItem(
      window.showQuickPick(
        started.map(connection => ({ label: connection.name, connection })),
        { placeHolder: 'Select a Kind cluster to push to' },
      ),
    );
    return picked?.connection;
  }

  async #push({ engineId, name, tag }: ListedImage, { name: clusterName, cluster }: KindConnection) {
    try {
      await withTemporaryFolder('kind-image', async folder => {
        const archive = join(folder, 'image.tar');
        // The name web with the tag v1 is saved as web:v1, and without a tag as web.
        await containerEngine.saveImage(engineId, tag ? `${name}:${tag}` : name, archive);
        // runFor() lays this over the environment of the engine, so this value wins.
        const env = { KIND_EXPERIMENTAL_PROVIDER: cluster.engineType };
        await this.cli.runFor(cluster, ['load', 'image-archive', '-n', cluster.name, archive], { env });
      });
    } catch (error: unknown) {
      // Whoever has run the command shows it.
      const failure = `Unable to push image ${name} to Kind cluster: ${clusterName}. Error: ${messageOf(error)}`;
      throw new Error(failure, { cause: error });
    }
    const message = `Image ${name} pushed to Kind cluster: ${clusterName}`;
    // Names may hold characters that mean something in Markdown, such as underscores.
    await window.showInformationMessage(escapeMarkdown(message));
  }

  /**
   * The field and the context value change together here; each change is a new array, so a
   * published one stays as it was.
   */
  #publish(images: readonly string[]): void {
    this.#imagesPushInProgress = images;
    context.setValue('imagesPushInProgressToKind', images);
  }
}

/** Commands get whatever their caller gives: nothing, from the command palette. */
export function isListedImage(image: unknown): image is ListedImage {
  // The null check has to precede the others, because typeof null is 'object' and the in operator
  // throws on null. An empty name is refused as well.
  return (
    typeof image === 'object' &&
    image !== null &&
    'id' in image &&
    'engineId' in image &&
    'name' in image &&
    Boolean(image.name)
  );
}
