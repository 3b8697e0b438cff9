import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { IconSource } from '@velkor-desktop/core-api/icon-source';

/** The user, signed in to an outside service. */
export interface AuthenticationSession {
  readonly id: string;
  readonly accessToken: string;
  readonly account: { readonly id: string; readonly label: string };
  readonly scopes: readonly string[];
}

export interface AuthenticationProviderSessionChange {
  readonly added?: readonly AuthenticationSession[];
  readonly removed?: readonly AuthenticationSession[];
  readonly changed?: readonly AuthenticationSession[];
}

/** Signs the user in to an outside service. */
export interface AuthenticationProvider {
  readonly onDidChangeSessions: Event<AuthenticationProviderSessionChange>;
  /** Without scopes all sessions are meant. */
  getSessions(scopes?: string[]): Promise<readonly AuthenticationSession[]>;
  /** Resolves with nothing when the user doesn't sign in after all. */
  createSession(scopes: string[]): Promise<AuthenticationSession | undefined>;
  removeSession(sessionId: string): Promise<void>;
}

export interface AuthenticationProviderOptions {
  supportsMultipleAccounts?: boolean;
  /** Paths are relative to the extension's folder. */
  images?: { icon?: IconSource; logo?: IconSource };
}

/** At most one of the two. */
export interface AuthenticationGetSessionOptions {
  /** Asks the user to sign in when there is no session. */
  createIfNone?: boolean;
  /** Asks the user nothing. */
  silent?: boolean;
}

/** The user's accounts with outside services. */
export interface AuthenticationNamespace {
  /** Resolves with nothing when there is no session that the user lets the extension have. */
  getSession(
    providerId: string,
    scopes: string[],
    options?: AuthenticationGetSessionOptions,
  ): Promise<AuthenticationSession | undefined>;
  registerAuthenticationProvider(
    id: string,
    label: string,
    provider: AuthenticationProvider,
    options?: AuthenticationProviderOptions,
  ): Disposable;
  readonly onDidChangeSessions: Event<{ provider: { id: string; label: string } }>;
}
