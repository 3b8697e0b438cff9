import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import type { NotificationCardOptions } from '@velkor-desktop/core-api/notification';
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import { replaceFile } from '@velkor-desktop/system/replaceFile';
import { errorCode } from '../errors/errorCode.ts';
import type { Host } from '../host/Host.ts';
import { parseJsonObject } from './parseJsonObject.ts';

interface SettingsFileContent {
  settings: Record<string, unknown>;
  /** What the user should be told of the file. */
  notifications: NotificationCardOptions[];
  /** What stands in a damaged file, and has been set aside. */
  damaged?: Buffer;
}

/** What the user is told of a damaged file. */
interface DamageReport {
  title: string;
  /** What the file is. */
  subject: string;
  /** What the application started with instead. */
  replacement: string;
}

const damagedSettings: DamageReport = {
  title: 'Corrupted configuration file',
  subject: 'Configuration file',
  replacement: 'default settings',
};

/** Makes the file when there is none and it can. One that is damaged is set aside, and there are no settings then. */
export async function readSettingsFile(
  path: string,
  host: Host,
  { title, subject, replacement }: DamageReport = damagedSettings,
): Promise<SettingsFileContent> {
  const content = await readOrCreate(path).catch((error: unknown) => {
    throw new Error(`Unable to read ${path}: ${failureOf(error).message}`, { cause: error });
  });
  try {
    return { settings: parseJsonObject(content.toString('utf-8')), notifications: [] };
  } catch (error: unknown) {
    console.error(`Unable to parse ${path} file`, error);
  }
  const backupPath = await setAside(path, content, host);
  const notification: NotificationCardOptions = {
    extensionId: 'core',
    title,
    body: `${subject} located at ${quoteAsCode(path)} was invalid. Created a copy at ${quoteAsCode(backupPath)} and started with ${replacement}.`,
    type: 'warn',
    highlight: true,
    silent: true,
  };
  return { settings: {}, notifications: [notification], damaged: content };
}

/** Keeps what is in a file that is about to be replaced. Answers where. */
export async function setAside(path: string, content: Buffer, host: Pick<Host, 'now'>): Promise<string> {
  const backupPath = `${path}.backup-${host.now().getTime()}`;
  await writeFile(backupPath, content, { mode: 0o600 });
  return backupPath;
}

async function readOrCreate(path: string): Promise<Buffer> {
  try {
    return await readFile(path);
  } catch (error: unknown) {
    if (errorCode(error) !== 'ENOENT') throw error;
  }
  const content = Buffer.from('{}');
  try {
    await mkdir(dirname(path), { recursive: true });
    await replaceFile(path, content, { mode: 0o600 });
  } catch (error: unknown) {
    // Whoever has to make room on a full disk may want to do it with this application.
    console.error(`Unable to create ${path}`, error);
  }
  return content;
}
