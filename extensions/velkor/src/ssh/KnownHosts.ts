import { createHmac } from 'node:crypto';
import { join } from 'node:path';
import { env } from '@velkor-desktop/api';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import type { ServerHostKeyAlgorithm } from 'ssh2';

interface KnownHostLine {
  file: string;
  marker: string | undefined;
  /** Patterns, or one hashed name. */
  hosts: string;
  keyType: string;
  key: Buffer;
}

const DEFAULT_PORT = 22;

/** How a host can prove that it has a key, by the key's type. */
const ALGORITHMS = new Map<string, ServerHostKeyAlgorithm[]>([
  ['ssh-ed25519', ['ssh-ed25519']],
  ['ecdsa-sha2-nistp256', ['ecdsa-sha2-nistp256']],
  ['ecdsa-sha2-nistp384', ['ecdsa-sha2-nistp384']],
  ['ecdsa-sha2-nistp521', ['ecdsa-sha2-nistp521']],
  ['ssh-rsa', ['rsa-sha2-512', 'rsa-sha2-256', 'ssh-rsa']],
]);

/** The keys by which the user's own SSH client knows the hosts. */
export class KnownHosts {
  private constructor(
    private readonly path: string,
    private readonly lines: KnownHostLine[],
  ) {}

  /** From the user's file and that of the system. Without either no host is known. */
  static async read(path: string, systemPath = getSystemPath()): Promise<KnownHosts> {
    const texts = await Promise.all([
      readFileIfThere(path),
      // Like `ssh`, goes on without a file that only administrators may read.
      readFileIfThere(systemPath).catch(() => undefined),
    ]);
    const parse = (text = '', file: string) => text.split('\n').flatMap(line => parseLine(line, file));
    return new KnownHosts(path, [...parse(texts[0], path), ...parse(texts[1], systemPath)]);
  }

  /** What to ask of a host that has keys of several types: the known ones first. */
  getAlgorithms(host: string, port: number): ServerHostKeyAlgorithm[] {
    const known = new Set(this.#find(host, port).map(({ keyType }) => keyType));
    const types = [...ALGORITHMS.keys()];
    const sorted = [...types.filter(type => known.has(type)), ...types.filter(type => !known.has(type))];
    return sorted.flatMap(type => ALGORITHMS.get(type) ?? []);
  }

  /** Fails unless the key is known to be the host's. */
  verify(host: string, port: number, key: Buffer): void {
    const name = getNames(host, port)[0];
    const revoked = this.lines.find(
      line =>
        line.marker === '@revoked' &&
        line.key.equals(key) &&
        getNames(host, port).some(name => isFor(line, name)),
    );
    if (revoked) throw new Error(`The key that ${name} shows is marked as revoked in ${revoked.file}`);
    const known = this.#find(host, port);
    const [first] = known;
    if (!first) {
      throw new Error(
        `The key of ${name} isn't in ${this.path}. Connect once with "ssh -p ${port} ${host}" in a terminal, check the key and accept it`,
      );
    }
    if (!known.some(line => line.key.equals(key))) {
      const option = first.file === this.path ? '' : `-f ${first.file} `;
      throw new Error(
        `${name} shows another key than the one in ${first.file}. Somebody may pose as this host. If its key was changed on purpose, forget the old one with "ssh-keygen ${option}-R ${name}" and connect once with "ssh -p ${port} ${host}"`,
      );
    }
  }

  /** A host's keys count for each of its ports that has none of its own. */
  #find(host: string, port: number): KnownHostLine[] {
    const keys = this.lines.filter(({ marker }) => !marker);
    for (const name of getNames(host, port)) {
      const found = keys.filter(line => isFor(line, name));
      if (found.length > 0) return found;
    }
    return [];
  }
}

/** Where administrators put the keys of a company's hosts. */
function getSystemPath(): string {
  if (!env.isWindows) return '/etc/ssh/ssh_known_hosts';
  return join(process.env.ProgramData ?? 'C:\\ProgramData', 'ssh', 'ssh_known_hosts');
}

function parseLine(line: string, file: string): KnownHostLine[] {
  const fields = line.trim().split(/\s+/);
  const marker = fields[0]?.startsWith('@') ? fields.shift() : undefined;
  const [hosts, keyType, key] = fields;
  if (!hosts || hosts.startsWith('#') || !keyType || !key) return [];
  return [{ file, marker, hosts, keyType, key: Buffer.from(key, 'base64') }];
}

function getNames(host: string, port: number): string[] {
  const name = host.toLowerCase();
  return port === DEFAULT_PORT ? [name] : [`[${name}]:${port}`, name];
}

function isFor({ hosts }: KnownHostLine, name: string): boolean {
  const [, salt, hash] = /^\|1\|([^|]+)\|(.+)$/.exec(hosts) ?? [];
  if (salt && hash) {
    return createHmac('sha1', Buffer.from(salt, 'base64')).update(name).digest('base64') === hash;
  }
  const patterns = hosts.toLowerCase().split(',');
  const matches = (pattern: string): boolean => toRegExp(pattern).test(name);
  return patterns.some(matches) && !patterns.some(p => p.startsWith('!') && matches(p.slice(1)));
}

function toRegExp(pattern: string): RegExp {
  const escaped = pattern
    .replace(/[\\^$.+()[\]{}|]/g, '\\$&')
    .replaceAll('*', '.*')
    .replaceAll('?', '.');
  return new RegExp(`^${escaped}$`);
}
