/*
 * Reads the current user's proxy from the registry by running `reg query` and parsing its text. A
 * disabled proxy and a failed query both end in `undefined`; the failure is also logged.
 */
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { normalizeProxyUrl } from './normalizeProxyUrl.ts';
import type { RunProgram } from './RunProgram.ts';

const INTERNET_SETTINGS = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings';

export async function getWindowsProxySettings(run: RunProgram): Promise<ProxySettings | undefined> {
  try {
    const { stdout } = await run('reg', ['query', INTERNET_SETTINGS]);
    // The line `    ProxyEnable    REG_DWORD    0x1` becomes the entry `ProxyEnable` with the
    // value `0x1`.
    const values = new Map(
      [...stdout.matchAll(/^ +(\w+) +REG_\w+ +(.*?)\r?$/gm)].map(([, name, value]) => [name, value]),
    );
    if (values.get('ProxyEnable') !== '0x1') return undefined;
    return { ...parseProxyServer(values.get('ProxyServer')), noProxy: values.get('ProxyOverride') };
  } catch (error: unknown) {
    console.warn('Error while getting Windows internet settings from registry', error);
    return undefined;
  }
}

/** One address for everything, or `http=host:port;https=host:port`. The proxy itself is always reached over HTTP. */
function parseProxyServer(proxyServer = ''): ProxySettings {
  const settings: ProxySettings = {};
  for (const entry of proxyServer.split(';').filter(Boolean)) {
    // `https=host:3128` sets only the HTTPS proxy, while a bare `host:3128` has no protocol and
    // sets both. Entries for other protocols, such as `socks=`, set nothing.
    const [, protocol, address] = /^(?:(\w+)=)?(.*)$/.exec(entry) ?? [];
    const url = normalizeProxyUrl(address);
    if (!protocol || protocol === 'http') settings.httpProxy = url;
    if (!protocol || protocol === 'https') settings.httpsProxy = url;
  }
  return settings;
}
