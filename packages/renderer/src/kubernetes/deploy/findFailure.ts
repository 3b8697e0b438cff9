/*
 * Turns the status that a cluster reports into short texts. One path looks at a whole pod and
 * yields a single cause or nothing; the other describes one container's present and previous
 * state.
 */
import type { V1ContainerState, V1ContainerStatus, V1Pod } from '@kubernetes/client-node';

/** On its way to run. */
const PREPARING = ['ContainerCreating', 'PodInitializing'];

export interface PodFailure {
  /** The cluster's own word for it. */
  reason: string;
  message: string;
}

/** What keeps a pod from running. */
export function findFailure({ status = {} }: V1Pod): PodFailure | undefined {
  const { phase, conditions = [], containerStatuses = [], initContainerStatuses = [] } = status;
  const waiting = [...initContainerStatuses, ...containerStatuses]
    .map(({ state }) => state?.waiting)
    .find(state => state?.reason && !PREPARING.includes(state.reason));
  // Conditions carry their value as text, hence 'False' and not a boolean.
  const refused = conditions.find(({ type, status: value }) => type === 'PodScheduled' && value === 'False');
  // The first source that exists wins: a waiting container, then refused scheduling, then the
  // pod's own status, which counts only in phase Failed.
  const { reason, message } = waiting ?? refused ?? (phase === 'Failed' ? status : {});
  if (reason === 'ImagePullBackOff') {
    const advice = 'please check that the image is accessible from the Kubernetes cluster.';
    return { reason, message: `${reason} error, ${advice}` };
  }
  if (reason) return { reason, message: message ? `${reason}: ${message}` : reason };
  // A failed pod that gives no reason is still reported, with its phase as the reason.
  return phase === 'Failed' ? { reason: phase, message: 'The pod has failed.' } : undefined;
}

/** Why a container doesn't run, and why it had to be started again. */
export function describeEnds({ state, lastState, restartCount }: V1ContainerStatus): string {
  const restarts = restartCount > 0 && `Restarts: ${restartCount} ${describeEnd(lastState)}`;
  return [describeEnd(state), restarts].filter(Boolean).join(' ');
}

function describeEnd({ terminated, waiting }: V1ContainerState = {}): string {
  // A running container has neither, which leaves an empty text.
  const { reason, message } = terminated ?? waiting ?? {};
  const code = terminated && `exit code ${terminated.exitCode}`;
  return [reason && `[${reason}]`, code, message].filter(Boolean).join(' ');
}
