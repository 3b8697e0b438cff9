import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { KubernetesObject } from '@kubernetes/client-node';
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import { errorCode } from '../../errors/errorCode.ts';

/** Something that is taken out of a cluster to be created anew. */
export interface RemovedObject extends KubernetesScope {
  /** The cluster's address: the context may lead to another one some day. */
  server: string;
  resource: 'pods' | 'jobs';
  name: string;
  uid: string;
  /** What is created in its place. */
  successor: KubernetesObject;
}

/** Keeps in files what clusters lack for a moment. It isn't lost then, even when the application is killed meanwhile. */
export class RemovedObjects {
  constructor(private readonly folder: string) {}

  async add(object: RemovedObject): Promise<void> {
    await mkdir(this.folder, { recursive: true });
    await replaceFile(this.#locate(object), JSON.stringify(object));
  }

  async delete(object: RemovedObject): Promise<void> {
    await rm(this.#locate(object), { force: true });
  }

  async list(): Promise<RemovedObject[]> {
    try {
      const names = await readdir(this.folder);
      const files = names.filter(name => name.endsWith('.json'));
      return await Promise.all(
        files.map(async name => JSON.parse(await readFile(join(this.folder, name), 'utf-8'))),
      );
    } catch (error: unknown) {
      if (errorCode(error) === 'ENOENT') return [];
      throw error;
    }
  }

  /** The uid is whatever the cluster says it is, also a path that leads elsewhere. */
  #locate({ uid }: RemovedObject): string {
    return join(this.folder, `${encodeURIComponent(uid)}.json`);
  }
}
