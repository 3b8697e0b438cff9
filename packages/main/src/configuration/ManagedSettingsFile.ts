import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { decode } from '@velkor-desktop/system/readFileIfThere';
import { errorCode } from '../errors/errorCode.ts';
import type { Host } from '../host/Host.ts';
import { isWindows } from '../host/platform.ts';
import { parseJsonObject } from './parseJsonObject.ts';
import { refuseUnprotectedFile } from './refuseUnprotectedFile.ts';

/** What telemetry tells of an administrator's settings file. */
interface ManagedSettingsTelemetry {
  event: string;
  eventProperties?: Record<string, unknown>;
}

interface ManagedSettingsFileOptions {
  directory: string;
  fileName: string;
  /** What the file holds, for the log. */
  subject: string;
  loadedEvent: string;
  failedEvent: string;
  host: Host;
}

/** A JSON file with which the administrator presets every user's settings. A problem with it never stops the start. */
export class ManagedSettingsFile {
  readonly #options: ManagedSettingsFileOptions;
  #telemetry: ManagedSettingsTelemetry | undefined;

  constructor(options: ManagedSettingsFileOptions) {
    this.#options = options;
  }

  async getContent(): Promise<Record<string, unknown>> {
    const { directory, fileName, subject, loadedEvent, failedEvent, host } = this.#options;
    const path = join(directory, fileName);
    try {
      const text = decode(await readFile(path));
      if (isWindows(host)) await refuseUnprotectedFile(path, host);
      const content = parseJsonObject(text);
      console.log(`[Managed-by]: Loaded managed ${subject} from: ${path}`);
      this.#telemetry = { event: loadedEvent };
      return content;
    } catch (error: unknown) {
      const code = errorCode(error);
      if (code === 'ENOENT') {
        console.debug(`[Managed-by]: No managed ${subject} file found at ${path}`);
        return {};
      }
      console.error(`[Managed-by]: Failed to parse managed ${subject} from ${path}:`, error);
      // Not the message: it can quote the file.
      this.#telemetry = { event: failedEvent, eventProperties: { error: code } };
      return {};
    }
  }

  /** Absent while there was no file to tell of. */
  getTelemetryInfo(): ManagedSettingsTelemetry | undefined {
    return this.#telemetry;
  }
}
