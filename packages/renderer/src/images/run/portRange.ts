export interface PortRange {
  startRange: number;
  endRange: number;
}

const PROTOCOL = /\/[a-z]+$/;

/** The two ports of a text such as `8080-8085/tcp`; nothing for any other text. */
export function parsePortRange(text: string): PortRange | undefined {
  const [start, end, ...others] = text.replace(PROTOCOL, '').split('-');
  if (start === undefined || end === undefined || others.length > 0) return undefined;
  const range = { startRange: Number.parseInt(start, 10), endRange: Number.parseInt(end, 10) };
  return Object.values(range).some(Number.isNaN) ? undefined : range;
}

export function countPorts({ startRange, endRange }: PortRange): number {
  return endRange - startRange + 1;
}

/** What tells the engine that a port isn't one of TCP: `/udp`. */
export function getProtocolSuffix(port: string): string {
  const [suffix = ''] = PROTOCOL.exec(port) ?? [];
  return suffix === '/tcp' ? '' : suffix;
}
