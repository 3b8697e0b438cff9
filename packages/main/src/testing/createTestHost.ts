import type { Host } from '../host/Host.ts';

/** A Linux machine with an empty environment and a home folder that doesn't exist, but for what is given. */
export function createTestHost(host: Partial<Host> = {}): Host {
  return {
    platform: 'linux',
    architecture: 'x64',
    systemRelease: '6.1.0',
    systemVersion: '#1 SMP',
    env: {},
    homeFolder: '/nonexistent/home',
    temporaryFolder: '/nonexistent/tmp',
    executable: '/opt/velkor/velkor',
    userName: () => 'tester',
    now: () => new Date(),
    ...host,
  };
}
