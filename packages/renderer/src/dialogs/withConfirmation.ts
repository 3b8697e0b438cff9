import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { ask } from './ask.ts';

/**
 * Runs without an argument once the user has said yes. With one, nobody could be asked: the action only reports the
 * failure.
 */
export type ConfirmedAction = (failure?: unknown) => unknown;

export interface ConfirmationOptions {
  title: string;
  variant?: 'delete';
  /** What the confirming button says, unless it deletes. */
  buttonLabel?: string;
}

/**
 * Asks before an action.
 * @param actionText the end of the question "Are you sure you want to …?", as plain text
 */
export function withConfirmation(
  action: ConfirmedAction,
  actionText: string,
  { title, variant, buttonLabel = 'Continue' }: ConfirmationOptions,
): void {
  const yes = variant === 'delete' ? 'Delete' : buttonLabel;
  ask({
    title,
    message: `Are you sure you want to ${escapeMarkdown(actionText)}?`,
    buttons: [yes, 'Cancel'],
    type: variant === 'delete' ? 'danger' : 'question',
  }).then(
    ({ response }) => {
      if (response === yes) return action();
    },
    (failure: unknown) => {
      // An action that does not look at its argument would take this call for a yes.
      if (action.length > 0) return action(failure);
      console.error(`Unable to ask whether to ${actionText}`, failure);
    },
  );
}
