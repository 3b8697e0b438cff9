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

/** Answers nothing when nobody is there to ask, and reports that. */
export async function askForDisguise(
  telemetryLogger: Pick<TelemetryLogger, 'logError'>,
  isDisguised: () => Promise<boolean>,
): Promise<boolean | undefined> {
  try {
    return await isDisguised();
  } catch (error: unknown) {
    telemetryLogger.logError('checkIfSocketDisguisedFailed', { error });
    console.debug('Error while check if the socket is disguised', error);
    return undefined;
  }
}
