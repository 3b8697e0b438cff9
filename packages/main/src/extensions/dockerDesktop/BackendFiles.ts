import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ContributionInfo } from '@velkor-desktop/core-api/contribution-info';
import { replaceFile } from '@velkor-desktop/system/replaceFile';

const VM_COMPOSE_FILE = 'docker-compose.yaml';
const VM_PORTNUMBER_FILE = 'port-number';

/** How the application reaches a backend. */
export interface BackendAccess {
  /** Of this machine. */
  port: number;
  /**
   * By it the caller and the relay know each other: web pages and other users of this machine reach the port, or can have it.
   * Older installations have none.
   */
  key?: string;
}

/** What the application adds to the folder of an extension that has a backend. */
export class BackendFiles {
  readonly #folder: string;
  readonly composeFile: string;
  readonly #portFile: string;
  readonly #keyFile: string;
  readonly #imageFile: string;

  constructor(extensionFolder: string) {
    this.#folder = join(extensionFolder, 'vm-compose');
    this.composeFile = join(this.#folder, VM_COMPOSE_FILE);
    this.#portFile = join(this.#folder, VM_PORTNUMBER_FILE);
    this.#keyFile = join(this.#folder, 'key');
    this.#imageFile = join(this.#folder, 'image');
  }

  async read(): Promise<Pick<ContributionInfo, 'vmCustomizedComposeFile' | 'vmServicePort'>> {
    if (!existsSync(this.composeFile)) return {};
    return {
      vmCustomizedComposeFile: this.composeFile,
      ...(existsSync(this.#portFile) && { vmServicePort: Number(await readFile(this.#portFile, 'utf-8')) }),
    };
  }

  async readKey(): Promise<string | undefined> {
    return existsSync(this.#keyFile) ? readFile(this.#keyFile, 'utf-8') : undefined;
  }

  /** The extension's own image, by its digest, if a service runs from it. Older installations only have a tag. */
  async readImage(): Promise<string | undefined> {
    return existsSync(this.#imageFile) ? readFile(this.#imageFile, 'utf-8') : undefined;
  }

  /** Without a port the page reaches the backend only through commands. The image is the extension's own. */
  async write(
    compose: object,
    { port, key, image }: { port: number | undefined; key: string; image: string },
  ): Promise<void> {
    await mkdir(this.#folder, { recursive: true });
    if (port !== undefined) await replaceFile(this.#portFile, String(port));
    await replaceFile(this.#keyFile, key);
    const { stringify } = await import('yaml');
    const text = stringify(compose, { lineWidth: 0, compat: 'yaml-1.1' });
    if (text.includes(image)) await replaceFile(this.#imageFile, image);
    await replaceFile(this.composeFile, text);
  }
}
