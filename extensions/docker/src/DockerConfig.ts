/*
 * Holds the Docker CLI's folder in a field, read on construction and again with each change of the
 * setting until `dispose`.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { configuration, type Disposable } from '@velkor-desktop/api';

/** Knows the folder in which the Docker CLI keeps its configuration and its contexts. */
export class DockerConfig {
  static readonly DEFAULT_CONFIG_FOLDER = join(homedir(), '.docker');

  #path: string;
  readonly #subscription: Disposable;

  constructor() {
    this.#path = this.readConfiguration();
    this.#subscription = configuration.onDidChangeConfiguration(event => {
      if (event.affectsConfiguration('docker.config')) this.#path = this.readConfiguration();
    });
  }

  getPath(): string {
    return this.#path;
  }

  protected readConfiguration(): string {
    const folder = configuration.getConfiguration('docker').get<unknown>('config');
    // The setting may hold any type: a number or mere blanks give the default, while a usable path
    // is returned as written, untrimmed.
    return typeof folder === 'string' && folder.trim() ? folder : DockerConfig.DEFAULT_CONFIG_FOLDER;
  }

  dispose(): void {
    this.#subscription.dispose();
  }
}
