/*
 * Reads the settings that device management presets in property lists, by having `plutil` turn
 * each list into JSON. The machine's list gives the defaults and the locks, the user's list only
 * values. Both go through the same steps: look whether the file is there, convert it, parse it,
 * check its shape. A list that can't be used counts as empty, so trouble with one leaves the other
 * in force.
 */
import { execFile } from 'node:child_process';
import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { ANSWER_TIME_LIMIT } from '@velkor-desktop/core-api/askProgram';
import { inject, injectable } from 'inversify';
import { Directories } from '../directories/Directories.ts';
import { errorCode } from '../errors/errorCode.ts';
import { Host } from '../host/Host.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { ManagedConfiguration, ManagedSettings } from './ManagedConfiguration.ts';

/**
 * `locked` is the one key with a meaning of its own; the others are settings.
 */
interface ManagedPreferences extends Record<string, unknown> {
  locked?: string[];
}

/** The property lists that device management puts on a Mac: one for the machine, one for each user. */
@injectable()
export class MacManagedPreferences implements ManagedConfiguration {
  protected readonly plutilPath: string = '/usr/bin/plutil';

  constructor(
    @inject(Directories) private readonly directories: Directories,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
  ) {}

  async getSettings(): Promise<ManagedSettings> {
    const machineFolder = this.directories.getManagedPreferencesDir();
    if (!machineFolder) return { defaults: {}, user: {}, locked: [] };

    // `locked` is split off here, so that it doesn't turn up among the settings itself.
    const { locked = [], ...defaults } = await this.readPreferences(this.#fileIn(machineFolder));
    // Only the machine's list can lock keys: a `locked` in the user's list is dropped.
    const { locked: _ignored, ...user } = await this.#readUserPreferences();
    return { defaults, user, locked };
  }

  async #readUserPreferences(): Promise<ManagedPreferences> {
    // `readPreferences` deals with its own failures; this catches those of finding out the user's
    // name and folder.
    try {
      const folder = this.directories.getManagedPreferencesDir(this.host.userName());
      return folder ? await this.readPreferences(this.#fileIn(folder)) : {};
    } catch (error: unknown) {
      console.error('[Managed-by]: Failed to read per-user managed preferences:', error);
      return {};
    }
  }

  #fileIn(folder: string): string {
    return join(folder, `${this.product.appId}.plist`);
  }

  async readPreferences(path: string): Promise<ManagedPreferences> {
    try {
      // Checked before `plutil` runs, because a missing list is normal and isn't logged. Later an
      // ENOENT could just as well mean that `plutil` itself is missing.
      await access(path);
    } catch (error: unknown) {
      if (errorCode(error) !== 'ENOENT') this.#reportFailure(path, error);
      return {};
    }
    try {
      // `-o -` sends the JSON to standard output. Without it `plutil` would overwrite the property
      // list with the converted text.
      const { stdout } = await promisify(execFile)(this.plutilPath, ['-convert', 'json', '-o', '-', path], {
        timeout: ANSWER_TIME_LIMIT,
      });
      const preferences: unknown = JSON.parse(stdout);
      this.validatePreferences(preferences);
      console.log(`[Managed-by]: Loaded managed preferences from: ${path}`);
      return preferences;
    } catch (error: unknown) {
      this.#reportFailure(path, error);
      return {};
    }
  }

  /**
   * One bad entry costs the whole list: with `locked` as `["a.b", 3]` this throws, and
   * `readPreferences` then answers `{}`, without locks and without settings.
   */
  validatePreferences(preferences: unknown): asserts preferences is ManagedPreferences {
    if (typeof preferences !== 'object' || preferences === null || Array.isArray(preferences)) {
      throw new Error('Managed preferences must contain a dictionary');
    }
    if (!('locked' in preferences)) return;
    const { locked } = preferences;
    if (!Array.isArray(locked) || !locked.every(key => typeof key === 'string')) {
      throw new Error('Managed preference locks must contain an array of strings');
    }
  }

  #reportFailure(path: string, error: unknown): void {
    console.error(`[Managed-by]: Failed to read managed preferences from ${path}:`, error);
  }
}
