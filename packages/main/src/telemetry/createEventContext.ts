/*
 * Builds the properties that describe the application, system and locale for an event. The locale
 * is read once and also yields the country, so the two can't disagree.
 */
import type { Application } from '@velkor-desktop/shell/Application';
import type { Host } from '../host/Host.ts';
import { getLocaleFromEnvironment } from './getLocaleFromEnvironment.ts';
import { platformName } from './platformName.ts';

/** What goes with every event. */
export function createEventContext(
  host: Host,
  app: Pick<Application, 'name' | 'getVersion'>,
): Record<string, unknown> {
  // Its last two capitals after a hyphen become the country: `de-AT` gives `AT`, while a bare `de`
  // leaves it undefined.
  const locale = getLocaleFromEnvironment(host);
  return {
    // Otherwise the service takes the sender's address.
    ip: '0.0.0.0',
    app: { name: app.name, version: app.getVersion() },
    os: { name: platformName(host), version: host.systemRelease, arch: host.architecture },
    locale,
    location: { country: /-([A-Z]{2})$/.exec(locale)?.[1] },
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  };
}
