import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ContributionInfo } from '@velkor-desktop/core-api/contribution-info';
import { replaceFile } from '@velkor-desktop/core-api/replaceFile';
import { dump } from 'js-yaml';

/** What the application adds to the folder of an extension that has a backend. */
export class BackendFiles {
  readonly #folder: string;
  readonly composeFile: string;
  readonly #portFile: string;

  constructor(extensionFolder: string) {
    this.#folder = join(extensionFolder, 'vm-compose');
    this.composeFile = join(this.#folder, 'docker-compose.yaml');
    this.#portFile = join(this.#folder, 'port-number');
  }

  async read(): Promise<Pick<ContributionInfo, 'vmCustomizedComposeFile' | 'vmServicePort'>> {
    if (!existsSync(this.composeFile)) return {};
    return {
      vmCustomizedComposeFile: this.composeFile,
      ...(existsSync(this.#portFile) && { vmServicePort: Number(await readFile(this.#portFile, 'utf-8')) }),
    };
  }

  /** Without a port the page doesn't reach the backend. */
  async write(compose: object, port: number | undefined): Promise<void> {
    await mkdir(this.#folder, { recursive: true });
    if (port !== undefined) await replaceFile(this.#portFile, String(port));
    await replaceFile(this.composeFile, dump(compose, { lineWidth: 1000 }));
  }
}
