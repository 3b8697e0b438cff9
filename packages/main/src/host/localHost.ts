/*
 * Takes the system's details once, as the module loads; the user's name and the time are asked for
 * at each call.
 */
import { homedir, release, tmpdir, userInfo, version } from 'node:os';
import type { Host } from './Host.ts';

/** The machine that the process runs on. */
export const localHost: Host = {
  platform: process.platform,
  architecture: process.arch,
  systemRelease: release(),
  systemVersion: version(),
  env: process.env,
  homeFolder: homedir(),
  temporaryFolder: tmpdir(),
  executable: process.execPath,
  userName: () => userInfo().username,
  now: () => new Date(),
};
