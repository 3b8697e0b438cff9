import type { IconSource } from './icon-source.ts';

/** An outside service to which an extension offers to sign in. */
export interface AuthenticationProviderInfo {
  id: string;
  displayName: string;
  /** One for each session, whose id it has. */
  accounts: { id: string; label: string }[];
  /** What extensions wait for; empty while there is an account. */
  sessionRequests: AuthenticationSessionRequest[];
  images?: { icon?: IconSource; logo?: IconSource };
}

export interface AuthenticationSessionRequest {
  id: string;
  providerId: string;
  extensionId: string;
  extensionLabel: string;
  scopes: string[];
}
