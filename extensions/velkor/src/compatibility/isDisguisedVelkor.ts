import { env } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { isTimeout, pingEngine } from '@velkor-desktop/core-api/pingEngine';

const TIME_LIMIT = 5000;

/** Whether the Velkor engine answers on the socket that Docker's tools use. */
export function isDisguisedVelkor(): Promise<boolean> {
  return isDisguisedVelkorPath(env.isWindows ? '//./pipe/docker_engine' : '/var/run/docker.sock', TIME_LIMIT);
}

export async function isDisguisedVelkorPath(socketPath: string, timeLimit?: number): Promise<boolean> {
  try {
    return await pingEngine(socketPath, '/libvelkor/_ping', timeLimit);
  } catch (error: unknown) {
    const reason = isTimeout(error) ? 'timeout.' : `error: ${messageOf(error)}`;
    throw new Error(`Socket unreachable due to ${reason}`, { cause: error });
  }
}
