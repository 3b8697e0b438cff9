import { type ConfirmationOptions, type ConfirmedAction, withConfirmation } from './withConfirmation.ts';

const SETTING = 'userConfirmation.bulk';

/** Asks before an action on several objects, unless the user does not want to be asked. */
export async function withBulkConfirmation(
  action: ConfirmedAction,
  actionText: string,
  options: ConfirmationOptions,
): Promise<void> {
  let isAsked: boolean;
  try {
    isAsked = Boolean(await window.getConfigurationValue(SETTING));
  } catch (error: unknown) {
    console.error(`Error getting configuration value ${SETTING}`, error);
    return;
  }
  if (isAsked) withConfirmation(action, actionText, options);
  else action();
}
