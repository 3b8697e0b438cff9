/*
 * Turns a declared default such as `env:NAME` into what this host has for it, and hands back other
 * values untouched.
 */
import { existsSync } from 'node:fs';
import type { Host } from '../host/Host.ts';
import { expandPath } from './expandPath.ts';

/** A default can name an environment variable or a file (`env:NAME`, `file:path`), or several, of which the first found counts. */
export function resolveDeclarativeDefault(value: unknown, host: Host): unknown {
  if (isDeclarative(value)) return resolveDeclarativeDefaultEntry(value, host);
  // An empty array, or one with even a single ordinary entry, is a plain default and stays whole.
  if (!Array.isArray(value) || value.length === 0 || !value.every(isDeclarative)) return value;
  for (const entry of value) {
    const resolved = resolveDeclarativeDefaultEntry(entry, host);
    if (resolved !== undefined) return resolved;
  }
  return undefined;
}

function isDeclarative(value: unknown): value is string {
  return typeof value === 'string' && /^(env|file):/.test(value);
}

function resolveDeclarativeDefaultEntry(entry: string, host: Host): string | undefined {
  const name = entry.slice(entry.indexOf(':') + 1);
  // An empty variable counts as unset, so the search goes on to the next entry.
  if (entry.startsWith('env:')) return host.env[name] || undefined;
  const path = expandPath(name, host);
  return path && existsSync(path) ? path : undefined;
}
