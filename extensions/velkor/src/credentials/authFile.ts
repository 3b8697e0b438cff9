import type { Registry } from '@velkor-desktop/api';

/** The engine's `auth.json`; other members stay as they are. */
export interface ContainersAuthConfigFile {
  auths?: Record<string, ContainerAuthConfigEntry>;
  [other: string]: unknown;
}

export interface ContainerAuthConfigEntry {
  /** The user's name, a colon and the secret, in Base64. */
  auth?: string;
  velkorDesktopAlias?: string;
}

type Login = Pick<Registry, 'username' | 'secret'>;

export function parseAuthFile(text: string): ContainersAuthConfigFile {
  const file: unknown = JSON.parse(text);
  if (typeof file !== 'object' || file === null || Array.isArray(file)) throw new Error('It holds no object');
  return { ...file };
}

export function formatAuthFile(file: ContainersAuthConfigFile): string {
  return JSON.stringify(file, undefined, 8);
}

export function encodeLogin({ username, secret }: Login): string {
  return Buffer.from(`${username}:${secret}`).toString('base64');
}

export function decodeLogin(auth: string): Login {
  const [username = '', ...secret] = Buffer.from(auth, 'base64').toString('utf-8').split(':');
  return { username, secret: secret.join(':') };
}
