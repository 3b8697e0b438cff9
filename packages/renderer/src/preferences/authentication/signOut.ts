/*
 * Signs one account out of a provider through the bridge; a failed request is caught and goes to a
 * failure dialog instead of to the caller.
 */
import type { AuthenticationProviderInfo } from '@velkor-desktop/core-api/authentication-provider-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { showFailure } from '../../dialogs/showFailure.ts';

export async function signOut(
  { id, displayName }: Pick<AuthenticationProviderInfo, 'id' | 'displayName'>,
  accountId: string,
): Promise<void> {
  try {
    await window.requestAuthenticationProviderSignOut(id, accountId);
  } catch (error: unknown) {
    await showFailure(`Unable to sign out of ${displayName}`, messageOf(error));
  }
}
