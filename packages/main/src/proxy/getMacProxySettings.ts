import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import type { RunProgram } from './RunProgram.ts';

/** Takes each setting from the first network service that has it. */
export async function getMacProxySettings(run: RunProgram): Promise<ProxySettings | undefined> {
  const settings: ProxySettings = {};
  for (const service of await getNetworkServices(run)) {
    settings.httpProxy ??= await getMacServiceProxy(run, service, false);
    settings.httpsProxy ??= await getMacServiceProxy(run, service, true);
    settings.noProxy ??= await getMacBypassDomains(run, service);
  }
  return Object.values(settings).some(Boolean) ? settings : undefined;
}

async function getNetworkServices(run: RunProgram): Promise<string[]> {
  try {
    const [, ...services] = await networkSetup(run, '-listallnetworkservices');
    // The tool marks those that are switched off.
    return services.filter(service => service && !service.startsWith('*'));
  } catch (error: unknown) {
    console.warn('Error while getting MacOS network services', error);
    return [];
  }
}

async function getMacServiceProxy(
  run: RunProgram,
  service: string,
  secure: boolean,
): Promise<string | undefined> {
  const lines = await query(run, secure ? '-getsecurewebproxy' : '-getwebproxy', service);
  const find = (name: string): string | undefined =>
    lines.find(line => line.startsWith(`${name}: `))?.slice(name.length + 2);
  const server = find('Server');
  const port = find('Port');
  if (!server || (find('Enabled') ?? 'No') === 'No') return undefined;
  return port && port !== '0' ? `http://${server}:${port}` : `http://${server}`;
}

async function getMacBypassDomains(run: RunProgram, service: string): Promise<string | undefined> {
  const lines = await query(run, '-getproxybypassdomains', service);
  // Without any domain the tool prints a sentence.
  const domains = lines.filter(line => line && !line.includes(' ')).map(line => line.replace(/^\*\./, ''));
  return domains.join(',') || undefined;
}

async function query(run: RunProgram, question: string, service: string): Promise<string[]> {
  try {
    return await networkSetup(run, question, service);
  } catch (error: unknown) {
    console.warn(`Error while getting MacOS proxy settings for connection ${service}`, error);
    return [];
  }
}

async function networkSetup(run: RunProgram, ...args: string[]): Promise<string[]> {
  const { stdout } = await run('networksetup', args);
  return stdout.split(/\r?\n/);
}
