import type { AuthenticationProviderInfo } from '../authentication-provider-info.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const authentication = area('authentication-provider-registry', {
  getAuthenticationProvidersInfo: request<[], AuthenticationProviderInfo[]>(),
  /** Signs in for the extension that waits with this request. */
  requestAuthenticationProviderSignIn: request<[requestId: string], void>(),
  requestAuthenticationProviderSignOut: request<[providerId: string, sessionId: string], void>(),

  // The page doesn't call this one, and nothing answers it.
  showAccountsMenu: request<[x: number, y: number], void, [x: number, y: number], never>(),
});
