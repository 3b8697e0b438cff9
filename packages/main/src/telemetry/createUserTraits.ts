/*
 * Collects a description of the user's system: time zone, operating system and locale. Only on
 * Linux is a file read for the distribution, and a failure there costs that one trait, not the
 * whole result.
 */
import { readFile } from 'node:fs/promises';
import { parseEnv } from 'node:util';
import type { Host } from '../host/Host.ts';
import { isLinux } from '../host/platform.ts';
import { getLocaleFromEnvironment } from './getLocaleFromEnvironment.ts';
import { platformName } from './platformName.ts';

/** What is told of the user once. */
export async function createUserTraits(host: Host): Promise<Record<string, unknown>> {
  return {
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    os_name: platformName(host),
    os_version: host.systemRelease,
    os_distribution: isLinux(host) ? await linuxDistribution() : undefined,
    locale: getLocaleFromEnvironment(host),
  };
}

/**
 * `parseEnv` fits because the file consists of `KEY=value` lines, with quotes around values
 * removed. The result is undefined when there is no `NAME` or the file can't be read.
 */
async function linuxDistribution(): Promise<string | undefined> {
  try {
    return parseEnv(await readFile('/etc/os-release', 'utf-8')).NAME;
  } catch (error: unknown) {
    console.debug('Unable to find out the Linux distribution', error);
    return undefined;
  }
}
