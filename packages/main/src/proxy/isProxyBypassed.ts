import { BlockList, isIP, isIPv4 } from 'node:net';

export type RequestTarget = Pick<URL, 'hostname' | 'port'>;

/**
 * Whether the list, in any of the forms that systems keep it in, says that the host is reached without a proxy: `*`, domains
 * with or without a dot or wildcard, addresses and networks, `host:port`, and `<local>` for names without a dot.
 */
export function isProxyBypassed(noProxy: string | undefined, { hostname, port }: RequestTarget): boolean {
  const host = hostname.replace(/^\[(.*)\]$/, '$1');
  const entries = noProxy?.toLowerCase().split(/[\s,;]+/) ?? [];
  return entries.filter(Boolean).some(entry => {
    if (entry === '<local>') return !/[.:]/.test(host);
    if (entry.includes('/')) return isInNetwork(host, entry);
    const [, name = entry, onlyPort] = isIP(entry) ? [] : (/^(.*?)(?::(\d+))?$/.exec(entry) ?? []);
    return (!onlyPort || onlyPort === port) && matches(host, name.replace(/^\*?\./, ''));
  });
}

function isInNetwork(host: string, network: string): boolean {
  const [address = '', prefix = ''] = network.split('/');
  const isNetwork = isIP(address) && /^\d+$/.test(prefix) && Number(prefix) <= (isIPv4(address) ? 32 : 128);
  if (!isIP(host) || !isNetwork) return false;
  const list = new BlockList();
  const family = (ip: string) => (isIPv4(ip) ? 'ipv4' : 'ipv6');
  list.addSubnet(address, Number(prefix), family(address));
  return list.check(host, family(host));
}

function matches(host: string, name: string): boolean {
  const pattern = name.replaceAll(/[^\w*]/g, '\\$&').replaceAll('*', '.*');
  return new RegExp(`^(.*\\.)?${pattern}$`).test(host);
}
