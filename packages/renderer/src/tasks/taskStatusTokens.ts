import { TASK_STATUSES } from '@velkor-desktop/core-api';
import type { TaskStatus } from '@velkor-desktop/core-api/task-info';

/** The words of a search term that ask for a status, and which they ask for. */
const statuses: ReadonlyMap<string, TaskStatus> = new Map(
  TASK_STATUSES.map(status => [getStatusToken(status), status]),
);

function getStatusToken(status: TaskStatus): string {
  return `is:${status}`;
}

/** All that the term asks for, in its order. */
export function getWantedStatuses(term: string): TaskStatus[] {
  return term.split(' ').flatMap(word => statuses.get(word) ?? []);
}

/** Asks for this status alone, or for any. */
export function replaceWantedStatus(term: string, status?: TaskStatus): string {
  const others = term.split(' ').filter(word => !statuses.has(word));
  return [...(status ? [getStatusToken(status)] : []), ...others].join(' ');
}
