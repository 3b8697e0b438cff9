const ESCAPE = '\x1b';
/** All that a terminal obeys, but for the tab. A sequence may have been cut off. */
const CONTROLS = new RegExp(
  `${ESCAPE}(?:\\[[0-?]*[ -/]*[@-~]?|[\\]PX^_]\\P{Cc}*(?:${ESCAPE}\\\\|\\p{Cc})?|[ -/]*[0-~]?)|[^\\P{Cc}\\t]`,
  'gu',
);
const COLOR = /^.\[[\d;:]*m$/;
/** With these a program begins its line again, to tell how far it is. */
const LINE_START = new RegExp(`\r|${ESCAPE}\\[[01]?G`);

/**
 * What a line of a log says in the end, with its colours. Nothing else is left by which a program could change what others have
 * written to the same terminal.
 */
export function settleLine(line: string): string {
  const last = line.split(LINE_START).findLast(version => version.replace(CONTROLS, '') !== '') ?? '';
  return last.replace(CONTROLS, control => (COLOR.test(control) ? control : ''));
}
