import { CONTROL, ESCAPE } from './controls.ts';

const CONTROLS = new RegExp(CONTROL, 'gu');
const TAB_OR_COLOR = /^(?:\t|.\[[\d;:]*m)$/;
/** With these a program begins its line again, to tell how far it is. */
const LINE_START = new RegExp(`\r|${ESCAPE}\\[[01]?G`);

/**
 * What a line of a log says in the end, with its colours. Nothing else is left by which a program could change what others have
 * written to the same terminal.
 */
export function settleLine(line: string): string {
  const last = line.split(LINE_START).findLast(version => version.replace(CONTROLS, '') !== '') ?? '';
  return last.replace(CONTROLS, control => (TAB_OR_COLOR.test(control) ? control : ''));
}
