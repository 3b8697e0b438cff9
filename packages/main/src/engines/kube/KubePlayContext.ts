import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { decode } from '@velkor-desktop/system/readFileIfThere';
import { packFolder } from '../archives/packFolder.ts';
import { listFolder } from '../builds/listFolder.ts';
import { readPodImages } from './readPodImages.ts';

const CONTAINER_FILES = ['Containerfile', 'Dockerfile'];
/** Leads nowhere but into the folder. */
const FOLDER_NAME = /^\w[\w.-]*$/;

/** Kubernetes YAML with the folders beside it that hold what its images are built from. */
export class KubePlayContext {
  private constructor(
    private readonly content: string,
    private readonly contextFolder: string | undefined,
    private readonly buildContexts: string[],
  ) {}

  static async fromFile(path: string, contextFolder = dirname(path)): Promise<KubePlayContext> {
    return KubePlayContext.fromContent(decode(await readFile(path)), contextFolder);
  }

  /** Text that doesn't come from a file has no folders beside it, unless one is named. */
  static async fromContent(content: string, contextFolder?: string): Promise<KubePlayContext> {
    const images = await readPodImages(content);
    const folders = contextFolder ? images.map(shortNameOf) : [];
    return new KubePlayContext(
      content,
      contextFolder,
      [...new Set(folders)].filter(
        folder => FOLDER_NAME.test(folder) && isBuildable(join(contextFolder ?? '', folder)),
      ),
    );
  }

  /** The folders' names. */
  getBuildContexts(): readonly string[] {
    return this.buildContexts;
  }

  /** An archive of the folders and the YAML, as engines take it. */
  async build(): Promise<Readable> {
    const root = this.contextFolder ?? '';
    const paths: string[] = [];
    for (const folder of this.buildContexts) {
      paths.push(folder);
      for await (const path of listFolder(join(root, folder))) paths.push(`${folder}/${path}`);
    }
    return packFolder(root, paths, [{ name: 'play.yaml', content: this.content }]);
  }
}

function isBuildable(folder: string): boolean {
  return CONTAINER_FILES.some(name => existsSync(join(folder, name)));
}

/** The image's name without registry, team, tag and digest. */
function shortNameOf(image: string): string {
  const [name = ''] = image.slice(image.lastIndexOf('/') + 1).split(/[:@]/);
  return name;
}
