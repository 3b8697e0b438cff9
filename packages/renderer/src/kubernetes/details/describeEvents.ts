import type { CoreV1Event } from '@kubernetes/client-node';
import { liveAge } from '@velkor-desktop/ui';
import type { TableCell } from './KubeTable.svelte';

/** Type, reason, age, origin and message of events, the oldest first. */
export function describeEvents(events: readonly CoreV1Event[]): TableCell[][] {
  return events
    .toSorted((first, second) => timeOf(first) - timeOf(second))
    .map(event => [
      event.type,
      event.reason,
      () => describeAge(event),
      event.reportingComponent || event.source?.component,
      event.message,
    ]);
}

/** Events of newer kinds have the time at which they were noted first, and a series once they come again. */
const lastSeen = ({ lastTimestamp, series, eventTime }: CoreV1Event): Date =>
  new Date(lastTimestamp ?? series?.lastObservedTime ?? eventTime ?? Date.now());

const timeOf = (event: CoreV1Event): number => lastSeen(event).getTime();

function describeAge(event: CoreV1Event): string {
  const { series, eventTime } = event;
  const { count = 0 } = series ?? event;
  const age = liveAge(lastSeen(event));
  return count > 1 ? `${age} (${count}x over ${liveAge(event.firstTimestamp ?? eventTime)})` : age;
}
