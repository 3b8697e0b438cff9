import type { UriRecord } from './uri-record.ts';

/** The parts of a `Uri`, of which those that are empty may be left out. */
export interface UriComponents {
  scheme?: string;
  authority?: string;
  path?: string;
  query?: string;
  fragment?: string;
}

/** Names a resource: a file, or something on the web. Never changes. */
export class Uri implements UriRecord {
  // Own properties under these names, so that a copy made by structured cloning or JSON is the `UriRecord`.
  readonly _scheme: string;
  readonly _authority: string;
  readonly _path: string;
  readonly _query: string;
  readonly _fragment: string;

  private constructor({ scheme = '', authority = '', path = '', query = '', fragment = '' }: UriComponents) {
    this._scheme = scheme;
    this._authority = authority;
    this._path = path;
    this._query = query;
    this._fragment = fragment;
    Object.freeze(this);
  }

  /** Fails for a text that is no absolute URL. */
  static parse(text: string): Uri {
    const url = URL.parse(text);
    if (!url) throw new Error(`"${text}" is no absolute URL`);
    const { protocol, host, pathname, search, hash } = url;
    return new Uri({
      scheme: protocol.slice(0, -1),
      authority: host,
      path: pathname,
      query: search.slice(1),
      fragment: hash.slice(1),
    });
  }

  static file(path: string): Uri {
    return new Uri({ scheme: 'file', path });
  }

  /** Adds the segments to the path, and follows each `..` in them. */
  static joinPath(uri: Uri, ...segments: string[]): Uri {
    if (!uri.path) throw new Error('cannot call joinPath on Uri without a path');
    return uri.with({ path: joinPath(uri.path, segments) });
  }

  /** The `Uri` that a record was made from. */
  static revive(record: Uri | Partial<UriRecord> | UriComponents): Uri {
    if (record instanceof Uri) return record;
    return new Uri(
      Object.fromEntries(Object.entries(record).map(([name, value]) => [name.replace(/^_/, ''), value])),
    );
  }

  get scheme(): string {
    return this._scheme;
  }

  get authority(): string {
    return this._authority;
  }

  get path(): string {
    return this._path;
  }

  get query(): string {
    return this._query;
  }

  get fragment(): string {
    return this._fragment;
  }

  get fsPath(): string {
    return this._path;
  }

  /** This `Uri` with other parts in place of its own; itself when they are the same. */
  with(change: UriComponents = {}): Uri {
    const {
      scheme = this.scheme,
      authority = this.authority,
      path = this.path,
      query = this.query,
      fragment = this.fragment,
    } = change;
    const isSame =
      scheme === this.scheme &&
      authority === this.authority &&
      path === this.path &&
      query === this.query &&
      fragment === this.fragment;
    return isSame ? this : new Uri({ scheme, authority, path, query, fragment });
  }

  /** The parts as they are: nothing is encoded. */
  toString(): string {
    const query = this.query && `?${this.query}`;
    const fragment = this.fragment && `#${this.fragment}`;
    // As in `mailto:a@b.c`, while a file has no authority, but the slashes before it.
    const slashes = this.authority || this.scheme === 'file' ? '//' : '';
    return `${this.scheme}:${slashes}${this.authority}${this.path}${query}${fragment}`;
  }
}

const WINDOWS_PATH = /^(\/?[a-z]:|\\\\)/i;
const WINDOWS_ROOT = /^(\/\/[^/]+\/[^/]+\/?|\/?[a-z]:\/?|\/)/i;
const ROOT = /^\//;

/** Joins as the path's own platform does, but always with slashes: only on Windows does a backslash separate. */
function joinPath(path: string, segments: string[]): string {
  const isWindows = WINDOWS_PATH.test(path);
  const joined = [path, ...segments].filter(Boolean).join('/');
  const whole = isWindows ? joined.replaceAll('\\', '/') : joined;
  const root = (isWindows ? WINDOWS_ROOT : ROOT).exec(whole)?.[0] ?? '';

  const names: string[] = [];
  for (const name of whole.slice(root.length).split('/')) {
    if (name === '' || name === '.') continue;
    if (name !== '..') names.push(name);
    else if (names.length > 0 && names.at(-1) !== '..') names.pop();
    else if (!root) names.push(name);
  }
  const end = names.length > 0 && whole.endsWith('/') ? '/' : '';
  return `${root}${names.join('/')}${end}` || '.';
}
