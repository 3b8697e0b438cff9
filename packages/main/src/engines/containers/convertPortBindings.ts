/*
 * Flattens Docker's table, which lists host bindings under each container port, into one list of
 * mappings.
 */
import type { HostConfig } from '@velkor-desktop/core-api/container-create-options';
import type { PortMapping } from '@velkor-desktop/core-api/velkor-container-spec';

/**
 * Digits without a sign or leading zeros: 0 and 8080 pass, 080 and 80-90 don't.
 */
const INTEGER = /^(0|[1-9]\d*)$/;

/** Turns Docker's port bindings into those of the Velkor engine. What isn't valid is left out, with a warning. */
export function convertPortBindings(
  portBindings: HostConfig['PortBindings'],
  container: string,
): PortMapping[] | undefined {
  const mappings = Object.entries(portBindings ?? {}).flatMap(([key, bindings]) => {
    const [port = '', protocol] = key.split('/');
    if (!INTEGER.test(port) || !Array.isArray(bindings)) {
      console.warn(`Skipping invalid port binding "${key}" for container ${container}`);
      return [];
    }
    return bindings.flatMap(({ HostPort, HostIp }) => {
      if (HostPort && !INTEGER.test(HostPort)) {
        console.warn(
          `Skipping invalid host port "${HostPort}" in port binding "${key}" for container ${container}`,
        );
        return [];
      }
      // The key "80/tcp" with HostPort "8080" gives container port 80, host port 8080 and protocol
      // tcp. An empty host port or address becomes undefined, not 0 or an empty text.
      return {
        container_port: Number(port),
        host_port: HostPort ? Number(HostPort) : undefined,
        host_ip: HostIp || undefined,
        protocol,
      };
    });
  });
  return mappings.length > 0 ? mappings : undefined;
}
