import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { completeAddress } from './completeAddress.ts';
import type { RunProgram } from './RunProgram.ts';

/** Those of the network in use stand on the outermost level of the answer; further in are those of each adapter. */
export async function getMacProxySettings(run: RunProgram): Promise<ProxySettings | undefined> {
  const answer = await askForProxies(run);
  const settings: ProxySettings = {
    httpProxy: findProxy(answer, 'HTTP'),
    httpsProxy: findProxy(answer, 'HTTPS'),
    noProxy: findExceptions(answer),
  };
  return Object.values(settings).some(Boolean) ? settings : undefined;
}

async function askForProxies(run: RunProgram): Promise<string> {
  try {
    const { stdout } = await run('scutil', ['--proxy']);
    return stdout;
  } catch (error: unknown) {
    console.warn('Error while getting MacOS proxy settings', error);
    return '';
  }
}

function findProxy(answer: string, kind: 'HTTP' | 'HTTPS'): string | undefined {
  const find = (name: string): string | undefined =>
    new RegExp(`^ {2}${kind}${name} : (.+)$`, 'm').exec(answer)?.[1];
  const server = find('Proxy');
  const port = find('Port');
  if (!server || find('Enable') !== '1') return undefined;
  return port && port !== '0' ? `http://${server}:${port}` : `http://${server}`;
}

function findExceptions(answer: string): string | undefined {
  const [list = ''] = /^ {2}ExceptionsList : .*\n( {4}.*\n)*/m.exec(answer) ?? [];
  // Nobody else understands the short form of a network.
  const exceptions = Array.from(list.matchAll(/^ {4}\d+ : (.+)$/gm), ([, exception = '']) =>
    exception.replace(/^\*\./, '').replace(/^[\d.]+(?=\/\d+$)/, completeAddress),
  );
  // The settings have a box for these.
  if (/^ {2}ExcludeSimpleHostnames : 1$/m.test(answer)) exceptions.push('<local>');
  return exceptions.join(',') || undefined;
}
