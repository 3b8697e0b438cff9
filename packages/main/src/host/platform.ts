/*
 * Tells systems apart by Node.js's name for them, read from the host handed in, so callers can
 * pass a whole `Host` or just its `platform`.
 */
import type { Host } from './Host.ts';

type Platform = Pick<Host, 'platform'>;

export const isWindows = ({ platform }: Platform): boolean => platform === 'win32';
export const isMac = ({ platform }: Platform): boolean => platform === 'darwin';
export const isLinux = ({ platform }: Platform): boolean => platform === 'linux';
export const isFreeBSD = ({ platform }: Platform): boolean => platform === 'freebsd';
export const isUnixLike = (host: Platform): boolean => isLinux(host) || isFreeBSD(host);
