/** What its engine starts again and again is to be stopped too. */
const STATES: readonly string[] = ['RUNNING', 'RESTARTING', 'STOPPING'];

export function canBeStopped(state: string): boolean {
  return STATES.includes(state);
}
