import { env, type TelemetryLogger } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { isTimeout, pingEngine } from '@velkor-desktop/system/pingEngine';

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

/**
 * Answers nothing when nobody is there to ask, and reports that. Where there is no socket, none is disguised; but one that is
 * expected is missing only until the machine starts again.
 */
export async function askForDisguise(
  telemetryLogger: Pick<TelemetryLogger, 'logError'>,
  isDisguised: () => Promise<boolean>,
  isExpected = false,
): Promise<boolean | undefined> {
  try {
    return await isDisguised();
  } catch (error: unknown) {
    const cause = error instanceof Error ? error.cause : undefined;
    if (!isExpected && cause instanceof Error && 'code' in cause && cause.code === 'ENOENT') return false;
    telemetryLogger.logError('checkIfSocketDisguisedFailed', { error });
    console.debug('Error while check if the socket is disguised', error);
    return undefined;
  }
}
