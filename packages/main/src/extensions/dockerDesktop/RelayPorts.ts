import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import { inject, injectable } from 'inversify';
import { KeyedQueue } from '../../async/KeyedQueue.ts';
import { Directories } from '../../directories/Directories.ts';
import { getFreePort } from '../../ports/freePorts.ts';

const FIRST_PORT = 10_000;
/** Holds the port that was given last. */
const GLOBAL_PORTS_FILE = 'ports-file';

/** Gives each extension's backend a port of its own. */
@injectable()
export class RelayPorts {
  readonly #queue = new KeyedQueue();

  constructor(
    @inject(Directories) private readonly directories: Pick<Directories, 'getContributionStorageDir'>,
  ) {}

  next(): Promise<number> {
    const file = join(this.directories.getContributionStorageDir(), GLOBAL_PORTS_FILE);
    return this.#queue.run(file, async () => {
      const port = await getFreePort(existsSync(file) ? (await readLastPort(file)) + 1 : FIRST_PORT);
      await replaceFile(file, String(port));
      return port;
    });
  }
}

async function readLastPort(file: string): Promise<number> {
  const content = await readFile(file, 'utf-8');
  const port = Number.parseInt(content, 10);
  if (!Number.isNaN(port)) return port;
  throw new Error(`The file ${file} does not contains a valid port number. Found ${content}`);
}
