/*
 * Describes the user's surroundings in two forms: a nested context for events and a flat set of
 * traits. Both draw on the same helpers for platform name, time zone and locale, so their values
 * agree. The context is built synchronously, whereas the traits may have to wait for a file that
 * names the Linux distribution.
 */
import { readFile } from 'node:fs/promises';
import { parseEnv } from 'node:util';
import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import { isLinux } from '../host/platform.ts';
import { getLocaleFromEnvironment } from './getLocaleFromEnvironment.ts';

/** What goes with every event. */
export function createEventContext(
  host: Host,
  app: Pick<Application, 'name' | 'getVersion'>,
): Record<string, unknown> {
  const locale = getLocaleFromEnvironment(host);
  return {
    // Otherwise the service takes the sender's address.
    ip: '0.0.0.0',
    app: { name: app.name, version: app.getVersion() },
    os: { name: platformName(host), version: host.systemRelease, arch: host.architecture },
    locale,
    location: { country: /-([A-Z]{2})$/.exec(locale)?.[1] },
    timezone: timezone(),
  };
}

/** What is told of the user once. */
export async function createUserTraits(host: Host): Promise<Record<string, unknown>> {
  return {
    timezone: timezone(),
    os_name: platformName(host),
    os_version: host.systemRelease,
    os_distribution: isLinux(host) ? await linuxDistribution() : undefined,
    locale: getLocaleFromEnvironment(host),
  };
}

/**
 * Platforms without a case of their own only get a capital: `linux` becomes `Linux`. The first
 * check must look at the start of the name, since `darwin` also contains `win`.
 */
function platformName({ platform }: Host): string {
  if (platform.startsWith('win')) return 'Windows';
  if (platform.startsWith('darwin')) return 'Mac';
  return platform.charAt(0).toUpperCase() + platform.slice(1);
}

function timezone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone;
}

async function linuxDistribution(): Promise<string | undefined> {
  try {
    return parseEnv(await readFile('/etc/os-release', 'utf-8')).NAME;
  } catch (error: unknown) {
    // Logged at debug level and swallowed, because a missing distribution must not keep the other
    // traits from being returned.
    console.debug('Unable to find out the Linux distribution', error);
    return undefined;
  }
}
