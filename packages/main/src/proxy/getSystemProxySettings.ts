/*
 * Chooses where the system-wide proxy is read from: a reader for Windows or macOS that gets `run`,
 * or environment variables on other Unix-like systems.
 */
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import type { Host } from '../host/Host.ts';
import { isMac, isUnixLike, isWindows } from '../host/platform.ts';
import { getMacProxySettings } from './getMacProxySettings.ts';
import { getWindowsProxySettings } from './getWindowsProxySettings.ts';
import type { RunProgram } from './RunProgram.ts';

/** The proxy that the user has set for the whole system. */
export async function getSystemProxySettings(
  host: Host,
  run: RunProgram,
): Promise<ProxySettings | undefined> {
  if (isWindows(host)) return getWindowsProxySettings(run);
  if (isMac(host)) return getMacProxySettings(run);
  if (!isUnixLike(host)) throw new Error('Unsupported environment');
  const { HTTP_PROXY, HTTPS_PROXY, NO_PROXY } = host.env;
  // An empty variable counts as unset. `NO_PROXY` alone is enough for a result, which then names
  // no proxy address.
  if (!HTTP_PROXY && !HTTPS_PROXY && !NO_PROXY) return undefined;
  return { httpProxy: HTTP_PROXY, httpsProxy: HTTPS_PROXY, noProxy: NO_PROXY };
}
