import type { TaskInfo } from '@velkor-desktop/core-api/task-info';
import { deepTextMatch } from '../text/deepTextMatch.ts';
import { filterWords } from '../text/filterWords.ts';
import { getWantedStatuses } from './taskStatusTokens.ts';

/** Finds the tasks that hold the pattern's text, and have the first status that it asks for. */
export function filterTasks(tasks: TaskInfo[], pattern: string): TaskInfo[] {
  const [wanted] = getWantedStatuses(pattern);
  const text = filterWords(pattern, word => !word.startsWith('is:'));
  return tasks.filter(task => (!wanted || task.status === wanted) && deepTextMatch(task, text));
}
