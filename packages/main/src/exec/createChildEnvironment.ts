import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import type { Host } from '../host/Host.ts';
import { isMac, isWindows } from '../host/platform.ts';
import { completeAddress } from '../proxy/completeAddress.ts';
import { extendPath } from './extendPath.ts';

/** What a program finds in its environment: the application's own, what the caller adds, and the proxy. */
export function createChildEnvironment(
  host: Host,
  added: Readonly<Record<string, string>> = {},
  proxy: ProxySettings = {},
  isPathExtended = false,
): Record<string, string> {
  const env: Record<string, string> = {};
  // Windows doesn't tell `Path` from `PATH`; with both, the program would get either.
  const nameOf = (name: string): string =>
    isWindows(host)
      ? (Object.keys(env).find(known => known.toUpperCase() === name.toUpperCase()) ?? name)
      : name;
  const add = (variables: Readonly<Record<string, string | undefined>>): void => {
    for (const [name, value] of Object.entries(variables)) {
      if (value !== undefined) env[nameOf(name)] = value;
    }
  };

  add(host.env);
  add(added);
  const exceptions = proxy.noProxy?.match(/[^\s,;]+/g) ?? [];
  add({
    HTTPS_PROXY: proxy.httpsProxy || undefined,
    HTTP_PROXY: proxy.httpProxy || undefined,
    // Windows keeps its own list with semicolons, which hardly any program reads.
    NO_PROXY: exceptions.map(asNetwork).join(',') || undefined,
  });
  if (!isPathExtended && (isMac(host) || isWindows(host)))
    add({ PATH: extendPath(host, env[nameOf('PATH')]) });
  return env;
}

/** Programs written in Go, such as `kubectl`, know `192.168.*.*` only as `192.168.0.0/16`. */
function asNetwork(exception: string): string {
  const [, known] = /^(\d+(?:\.\d+){0,2})(?:\.\*)+$/.exec(exception) ?? [];
  if (!known) return exception;
  return `${completeAddress(known)}/${known.split('.').length * 8}`;
}
