/*
 * Gives one click listener for a whole text and decides by the data attributes of the clicked
 * control what happens: a jump within the page, a section's toggle, a registered button or a
 * command. The order of the checks matters, since a toggle is also a button without a command and
 * would otherwise be taken for a registered one. Failures of commands started from links go to the
 * dialog even when there is a callback.
 */
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { showFailure } from '../dialogs/showFailure.ts';
import { toggleExpandable } from './expandableRegistry.ts';
import { runMarkdownButton } from './markdownButtonRegistry.ts';

/** Follows a command that was started from a text. */
export type CommandCallback = (
  command: string,
  state: 'starting' | 'successful' | 'failed',
  value?: unknown,
) => void;

/** Makes the buttons and links of one text work. Without a callback, the user hears of the buttons' failures here. */
export function markdownClickHandler(callback?: CommandCallback): (event: MouseEvent) => void {
  return ({ target }) => {
    if (!(target instanceof Element)) return;
    // The click may land on an icon or label inside the control.
    const control = target.closest<HTMLElement>('a, button');
    if (!control) return;
    const { kxJumpInPage, expandable, command, args } = control.dataset;

    const destination = kxJumpInPage === undefined ? null : document.getElementById(kxJumpInPage);
    if (destination) {
      destination.scrollIntoView({ behavior: 'smooth', block: 'start' });
    } else if (expandable !== undefined) {
      toggleExpandable(expandable);
    } else if (control instanceof HTMLButtonElement && command === undefined) {
      runMarkdownButton(control.id).catch((error: unknown) =>
        console.error(`Error executing command ${control.id}`, error),
      );
    } else if (command !== undefined) {
      // The arguments are passed on as one string; if they are missing or empty, the command gets
      // none.
      const run = (): Promise<unknown> => window.executeCommand(command, ...(args ? [args] : []));
      if (control instanceof HTMLButtonElement) void runFromButton(control, command, run, callback);
      else run().catch((error: unknown) => tellFailure(control, error));
    }
  };
}

/**
 * The callback hears of the start and then of the outcome. A given callback replaces the default
 * one, so it has to report failures itself.
 */
async function runFromButton(
  button: HTMLButtonElement,
  command: string,
  run: () => Promise<unknown>,
  callback: CommandCallback = (_command, state, value) => {
    if (state === 'failed') tellFailure(button, value);
  },
): Promise<void> {
  const spinner = button.querySelector('[data-spinner]');
  callback(command, 'starting');
  button.disabled = true;
  spinner?.removeAttribute('hidden');
  try {
    callback(command, 'successful', await run());
  } catch (error: unknown) {
    callback(command, 'failed', error);
  } finally {
    // Runs after success and failure alike, so the button can be used again.
    button.disabled = false;
    spinner?.setAttribute('hidden', '');
  }
}

function tellFailure(control: HTMLElement, error: unknown): void {
  // An icon button without a title has no text either and is called "Command".
  const name = control.title || control.textContent.trim() || 'Command';
  console.error(`${name} failed`, error);
  void showFailure(`${name} failed`, messageOf(error));
}
