import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, win32 } from 'node:path';
import type { Logger, ProviderCleanup, ProviderCleanupAction } from '@velkor-desktop/api';
import { removeFolder } from '@velkor-desktop/system/removeFolder';
import { appHomeDir, configurationFolder } from '../engine/engineFolders.ts';
import { isTable, TomlFile } from '../files/TomlFile.ts';
import { attemptEach } from './attemptEach.ts';

const OWN_HOSTS = ['127.0.0.1', 'localhost', '[::1]'];

/** Removes the engine's machines, and all that it keeps in the user's folders. */
export class VelkorCleanup implements ProviderCleanup {
  constructor(private readonly stopVelkorProcesses: (logger: Logger) => Promise<void>) {}

  /** In this order: the keys are named by a file in one of the folders. */
  async getActions(): Promise<ProviderCleanupAction[]> {
    return [
      { name: 'stop velkor processes', execute: ({ logger }) => this.stopVelkorProcesses(logger) },
      { name: 'Remove velkor ssh keys', execute: ({ logger }) => removeSshKeys(logger) },
      { name: 'Remove Velkor folders', execute: removeVelkorFolders },
    ];
  }
}

async function removeSshKeys(logger: Logger): Promise<void> {
  const keys = await findMachineKeys().catch((error: unknown) => {
    // The machines have gone already, and an update has the new engine still to install.
    logger.error('unable to tell which ssh keys are of machines', error);
    return [];
  });
  if (keys.length > 0) logger.log('Removing ssh files', keys);
  const files = keys.flatMap(key => [key, `${key}.pub`]).filter(existsSync);
  await attemptEach(files, 'error deleting ssh file', logger, file => rm(file));
}

/** Connections that users have added lead to other hosts, or have keys of their own. */
async function findMachineKeys(): Promise<string[]> {
  const { engine } = await new TomlFile(() => join(configurationFolder(), 'containers.conf')).read();
  const destinations = isTable(engine) ? engine.service_destinations : undefined;
  const keys = Object.values(isTable(destinations) ? destinations : {}).flatMap(destination => {
    if (!isTable(destination)) return [];
    const { uri, identity, is_machine: isMachine } = destination;
    if (typeof identity !== 'string' || !isOnThisHost(uri)) return [];
    return isMachine === true || win32.basename(identity).startsWith('velkor-') ? [identity] : [];
  });
  return [...new Set(keys)];
}

function isOnThisHost(uri: unknown): boolean {
  const { hostname } = URL.parse(String(uri)) ?? {};
  return hostname !== undefined && OWN_HOSTS.includes(hostname);
}

async function removeVelkorFolders(): Promise<void> {
  const folders = [configurationFolder(), join(homedir(), '.config', 'containers'), appHomeDir()];
  // What has just ended may still hold files.
  for (const folder of folders) await removeFolder(folder);
}
