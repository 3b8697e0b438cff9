import type { Login } from './parseArgs.ts';

const ANY = 'REMOTE_EXTENSIONS_AUTH';

/** The login for a registry that the environment names, such as `AUTH_QUAY_IO_USER`, or the one for all others. */
export function findAuthEnvironment(server: string, env = process.env): Login | undefined {
  const own = `AUTH_${server.replace(/[^a-z]/gi, '_').toUpperCase()}`;
  console.debug(`Lookup environment variable ${own}_USER & ${own}_SECRET`);
  const username = env[`${own}_USER`] || env[`${ANY}_USER`];
  const secret = env[`${own}_SECRET`] || env[`${ANY}_SECRET`];
  if (!username && !secret) return undefined;
  if (username && secret) return { username, secret };
  throw new Error(
    `if one of ${own}_USER/${ANY}_USER and ${own}_SECRET/${ANY}_SECRET is specified, both need to be defined.`,
  );
}
