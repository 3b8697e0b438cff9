import type { AuthenticationProviderInfo } from '@velkor-desktop/core-api/authentication-provider-info';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { showFailure } from '../../dialogs/showFailure.ts';

/** Does what an extension has asked for: it waits until the user has an account. */
export async function signIn(
  { displayName }: Pick<AuthenticationProviderInfo, 'displayName'>,
  requestId: string,
): Promise<void> {
  try {
    await window.requestAuthenticationProviderSignIn(requestId);
  } catch (error: unknown) {
    await showFailure(`Unable to sign in with ${displayName}`, messageOf(error));
  }
}
