/*
 * Scans the configured folders side by side for certificate and key files and reports the outcome
 * as one usage event. The scans add to one shared result, which is copied when they are all
 * through or the time limit has passed, whichever comes first. Trouble with a folder becomes an
 * entry in the result or a debug message, so the other scans go on.
 */
import type { Dirent } from 'node:fs';
import { access, constants, readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { extname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { env, type TelemetryLogger } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';

interface CertificateDetectionConfig {
  enableTelemetry: boolean;
  /** In milliseconds. */
  scanTimeoutMs: number;
  /** With a folder for each registry. */
  certDirectories: string[];
}

interface DetectionError {
  error: string;
  code?: string;
}

interface CertificateDetectionResult {
  certificateCount: number;
  errors: DetectionError[];
}

const CERTIFICATE_EXTENSIONS = ['.crt', '.cert', '.key'];

/** A host with a port or without. */
const REGISTRY_FOLDER = /^[a-z\d]([a-z\d.-]*[a-z\d])?(:\d+)?$/i;

/** Finds out whether people have certificates of their own for registries. It counts files and reads none. */
export class CertificateDetectionService {
  readonly #config: CertificateDetectionConfig;

  constructor(
    private readonly telemetryLogger: Pick<TelemetryLogger, 'logUsage'>,
    config: Partial<CertificateDetectionConfig> = {},
  ) {
    this.#config = {
      enableTelemetry: true,
      scanTimeoutMs: 10_000,
      certDirectories: ['/etc/containers/certs.d', join(homedir(), '.config/containers/certs.d')],
      ...config,
    };
  }

  async detectCustomCertificates(): Promise<void> {
    if (!this.#config.enableTelemetry) return;
    const start = performance.now();
    const { certificateCount, errors } = await this.#performDetection();
    this.telemetryLogger.logUsage('custom_certs', {
      using_custom_certificates: certificateCount > 0,
      certificate_count: certificateCount,
      scan_duration_ms: Math.round(performance.now() - start),
      is_windows: env.isWindows,
      is_linux: env.isLinux,
      is_mac: env.isMac,
      // Where there is a code, the message names the user and the company's registries.
      errors: errors.map(({ error, code }) => code ?? error).join('; '),
    });
  }

  /** What is found after the time limit doesn't count. */
  async #performDetection(): Promise<CertificateDetectionResult> {
    const { certDirectories, scanTimeoutMs } = this.#config;
    const result: CertificateDetectionResult = { certificateCount: 0, errors: [] };
    const timer = new AbortController();
    const scans = certDirectories.map(folder => scanDirectory(folder, result));
    // Both sides answer with a boolean: true when the scans are through, false when the time is
    // up. Aborting the timer makes it reject, which the catch turns into a false that nobody waits
    // for by then.
    const isComplete = await Promise.race([
      Promise.all(scans).then(() => true),
      setTimeout(scanTimeoutMs, false, { signal: timer.signal }).catch(() => false),
    ]);
    // Without this the timer would keep running after a quick scan, for up to ten seconds by
    // default.
    timer.abort();
    const errors = isComplete ? [] : [{ error: 'Scan operation timed out' }];
    // Copies, because scans that are late still write to the shared result.
    return { certificateCount: result.certificateCount, errors: [...result.errors, ...errors] };
  }
}

async function scanDirectory(folder: string, result: CertificateDetectionResult): Promise<void> {
  if (!(await isAccessible(folder))) return;
  for (const entry of await list(folder, result)) {
    // localhost:5000 passes, _hidden doesn't. A symbolic link to a folder doesn't count as a
    // folder here and is skipped.
    if (!entry.isDirectory() || !REGISTRY_FOLDER.test(entry.name)) continue;
    const files = await list(join(folder, entry.name), result);
    // The listing is awaited before this statement, so no other scan can change the count between
    // the reading and the writing of it.
    result.certificateCount += files.filter(
      file => file.isFile() && CERTIFICATE_EXTENSIONS.includes(extname(file.name).toLowerCase()),
    ).length;
  }
}

async function isAccessible(folder: string): Promise<boolean> {
  try {
    await access(folder, constants.R_OK);
    return true;
  } catch (error: unknown) {
    const code = codeOf(error);
    // A folder that doesn't exist gives no message. Other codes reach the console, but not the
    // usage event.
    if (code && code !== 'ENOENT') console.debug(`Certificate directory not accessible: ${folder} (${code})`);
    return false;
  }
}

async function list(folder: string, { errors }: CertificateDetectionResult): Promise<Dirent[]> {
  try {
    return await readdir(folder, { withFileTypes: true });
  } catch (error: unknown) {
    // A folder that can't be listed counts as empty, and the scan goes on with the next one.
    errors.push({ error: messageOf(error), code: codeOf(error) });
    return [];
  }
}

function codeOf(error: unknown): string | undefined {
  return error instanceof Error && 'code' in error ? String(error.code) : undefined;
}
