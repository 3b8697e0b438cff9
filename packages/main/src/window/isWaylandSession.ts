/*
 * Either variable is enough to tell a Wayland session; an empty WAYLAND_DISPLAY counts as unset.
 */
import type { Host } from '../host/Host.ts';

export function isWaylandSession({ env }: Pick<Host, 'env'>): boolean {
  return env.XDG_SESSION_TYPE === 'wayland' || Boolean(env.WAYLAND_DISPLAY);
}
