/** What protects a container, and which the Velkor engine's own API doesn't take. */
const UNKNOWN_PROTECTION = /^(no-new-privileges(?![:=]false$)|apparmor[:=](?!unconfined$))/;

/** A container is rather not made than made without what it was to be protected by. */
export function refuseLostProtection(
  container: string,
  securityOptions: readonly string[] | null = [],
): void {
  const lost = securityOptions?.find(option => UNKNOWN_PROTECTION.test(option));
  if (!lost) return;
  throw new Error(
    `Container ${container} can't have the security option "${lost}" as a copy, in a pod, or with secrets or GPUs`,
  );
}
