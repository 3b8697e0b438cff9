/*
 * Keeps authentication providers by id and hands their sessions to extensions once the user has
 * agreed. A request enters at getSession, which takes a session from the provider, offers a
 * sign-in, or leaves a pending request that executeSessionRequest fulfils later. Permissions that
 * the user gives are kept through TrustedExtensions, while providers, pending requests and account
 * usages are held in memory here. Changes to providers, requests or permissions are followed by a
 * message with the provider's id, and getAuthenticationProvidersInfo then gives the state afresh.
 */
import type {
  AuthenticationGetSessionOptions,
  AuthenticationProvider,
  AuthenticationProviderOptions,
  AuthenticationSession,
} from '@velkor-desktop/api';
import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import type {
  AuthenticationProviderInfo,
  AuthenticationSessionRequest,
} from '@velkor-desktop/core-api/authentication-provider-info';
import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ExtensionDescriptor } from '@velkor-desktop/core-api/extension-descriptor';
import { inject, injectable } from 'inversify';
import { raceWithTimeout } from '../async/raceWithTimeout.ts';
import { MessageBox } from '../dialogs/MessageBox.ts';
import { TrustedExtensions } from './TrustedExtensions.ts';

interface ProviderEntry {
  id: string;
  label: string;
  provider: AuthenticationProvider;
  options: AuthenticationProviderOptions;
}

/**
 * The three ids together are unique, which addAccountUsage sees to. The name is the extension's
 * label at its first use of the session; later uses don't refresh it.
 */
interface AccountUsage {
  providerId: string;
  sessionId: string;
  extensionId: string;
  extensionName: string;
}

type Extension = Pick<ExtensionDescriptor, 'id' | 'label'>;

/**
 * Limits the wait for one provider when accounts are listed, so that a silent one can't hold up
 * the whole list.
 */
const LISTING_TIMEOUT = 3000;
/**
 * Refused when truthy: an option that is present but false passes.
 */
const UNSUPPORTED_OPTIONS = ['forceNewSession', 'clearSessionPreference'];

/** Lets extensions sign in to outside services, and use the accounts that the user lets them have. */
@injectable()
export class AuthenticationProviderRegistry {
  readonly #providers = new Map<string, ProviderEntry>();
  /** What extensions wait for, until the user signs in. */
  #requests: readonly AuthenticationSessionRequest[] = [];
  #usages: readonly AccountUsage[] = [];

  readonly #onDidChangeSessions = new EventEmitter<{ provider: { id: string; label: string } }>();
  readonly onDidChangeSessions = this.#onDidChangeSessions.event;

  constructor(
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(MessageBox) private readonly messageBox: Pick<MessageBox, 'showMessageBox'>,
    @inject(TrustedExtensions) private readonly trustedExtensions: TrustedExtensions,
  ) {}

  registerAuthenticationProvider(
    id: string,
    label: string,
    provider: AuthenticationProvider,
    options: AuthenticationProviderOptions = { supportsMultipleAccounts: false },
  ): Disposable {
    // Checked before subscribing, so a refused duplicate leaves the provider that holds the id as
    // it was.
    if (this.#providers.has(id)) {
      throw new Error(`An authentication provider with id '${id}' is already registered.`);
    }
    // First, since it fails for a provider without the event, which nobody could remove then.
    const subscription = provider.onDidChangeSessions(() => {
      this.#onDidChangeSessions.fire({ provider: { id, label } });
      this.#announce(id);
    });
    this.#providers.set(id, { id, label, provider, options });
    this.#announce(id);
    // Pending requests and usages for this id stay, so requests that still wait are listed again
    // once a provider registers under the same id.
    return Disposable.create(() => {
      subscription.dispose();
      this.#providers.delete(id);
      this.#announce(id);
    });
  }

  #announce(id: string): void {
    this.apiSender.send('authentication-provider-update', { id });
  }

  #find(providerId: string): ProviderEntry {
    const entry = this.#providers.get(providerId);
    if (!entry) throw new Error(`Requested authentication provider ${providerId} is not installed.`);
    return entry;
  }

  /** Resolves with nothing when there is no session that the user lets the extension have. */
  async getSession(
    extension: Extension,
    providerId: string,
    requestedScopes: readonly string[],
    options: AuthenticationGetSessionOptions = {},
  ): Promise<AuthenticationSession | undefined> {
    const unsupported = UNSUPPORTED_OPTIONS.find(option => Reflect.get(options, option));
    if (unsupported) throw new Error(`Option is not supported. Please remove ${unsupported} option.`);
    const { createIfNone, silent } = options;
    if (createIfNone && silent) {
      throw new Error(
        'Invalid combination of options. Please remove one of the following: createIfNone, silent',
      );
    }
    // Sorting a copy leaves the caller's array alone. It also makes ['b', 'a'] and ['a', 'b'] the
    // same scopes, which the comparison of joined texts in #addRequest relies on.
    const scopes = requestedScopes.toSorted((a, b) => a.localeCompare(b));
    // A provider that isn't registered gives undefined here, not an error. With createIfNone the
    // call then fails in #find, with silent it resolves with nothing, and with neither it leaves a
    // request that can wait until the provider arrives.
    const sessions = await this.#providers.get(providerId)?.provider.getSessions(scopes);
    const session =
      sessions?.[0] ?? (createIfNone ? await this.#offerSignIn(extension, providerId, scopes) : undefined);
    if (!session) {
      // Reached with createIfNone as well, when the user declined or the sign-in gave no session;
      // that leaves no request behind.
      if (!createIfNone && !silent) this.#addRequest(extension, providerId, scopes);
      return undefined;
    }
    // A session fresh from #offerSignIn passes through here too. Its permission was recorded there
    // by #allow, since agreeing to sign in counts as agreeing to the access.
    if (!(await this.#mayUse(extension, providerId, session, silent))) return undefined;
    this.addAccountUsage(providerId, session.id, extension.id, extension.label);
    return session;
  }

  async #mayUse(
    extension: Extension,
    providerId: string,
    { account }: AuthenticationSession,
    silent = false,
  ): Promise<boolean> {
    // Three outcomes: true and false are answers on record and end the matter without a dialog,
    // while undefined means that there is none. A silent call turns undefined into false instead
    // of asking.
    const known = this.trustedExtensions.isAccessAllowed(providerId, account.id, extension.id);
    if (known !== undefined || silent) return known ?? false;
    const label = this.#providers.get(providerId)?.label ?? providerId;
    const isAllowed = await this.#ask(
      'Allow Access',
      `The extension '${extension.label}' wants to access the ${label} account '${account.label || account.id}'.`,
      ['Allow', 'Deny'],
      'Allow',
    );
    // Only a yes is recorded. After a refusal the record is as before, so the next call that isn't
    // silent asks again.
    if (isAllowed) this.#allow(extension, providerId, account.id);
    return isAllowed;
  }

  async #offerSignIn(
    extension: Extension,
    providerId: string,
    scopes: string[],
  ): Promise<AuthenticationSession | undefined> {
    // Throws for an unknown provider before the user is bothered with a question.
    const { label, provider } = this.#find(providerId);
    const message = `The extension '${extension.label}' wants to sign in using ${label}.`;
    if (!(await this.#ask('Sign In?', message, ['Cancel', 'Allow'], 'Allow'))) return undefined;
    const session = await provider.createSession(scopes);
    if (!session) return undefined;
    // Drops what this extension has pending at this provider, whatever the scopes. Requests of
    // other extensions stay.
    this.#requests = this.#requests.filter(
      request => request.providerId !== providerId || request.extensionId !== extension.id,
    );
    // Comes after the filtering because #allow sends the update: whoever reads the provider's info
    // in response no longer finds the old requests.
    this.#allow(extension, providerId, session.account.id);
    return session;
  }

  /** The texts of extensions and services are shown as they are. */
  async #ask(title: string, message: string, buttons: string[], yes: string): Promise<boolean> {
    const { response } = await this.messageBox.showMessageBox({
      title,
      message: escapeMarkdown(message),
      buttons,
      type: 'info',
    });
    // The answer is the text of the button, so `yes` has to be spelled exactly like one of
    // `buttons`. Any other response counts as a no.
    return response === yes;
  }

  #allow(extension: Extension, providerId: string, accountId: string): void {
    this.trustedExtensions.updateAllowedExtension(providerId, accountId, extension);
    this.#announce(providerId);
  }

  /**
   * Asking again with the same scopes adds nothing, so an extension that polls getSession leaves a
   * single request. Scopes must come sorted, as getSession passes them.
   */
  #addRequest({ id: extensionId, label }: Extension, providerId: string, scopes: string[]): void {
    const isPending = this.#requests.some(
      request =>
        request.providerId === providerId &&
        request.extensionId === extensionId &&
        request.scopes.join(' ') === scopes.join(' '),
    );
    if (isPending) return;
    const ids = new Set(this.#requests.map(({ id }) => id));
    let number = 0;
    // Takes the lowest free number. With signIn0 and signIn2 pending the new one becomes signIn1;
    // counting the requests instead would give signIn2 a second time.
    while (ids.has(`${providerId}:${extensionId}:signIn${number}`)) number++;
    const id = `${providerId}:${extensionId}:signIn${number}`;
    this.#requests = [...this.#requests, { id, providerId, extensionId, extensionLabel: label, scopes }];
    this.#announce(providerId);
  }

  /** The user signs in for the extension that waits with this request. */
  async executeSessionRequest(requestId: string): Promise<void> {
    const request = this.#requests.find(({ id }) => id === requestId);
    if (!request) throw new Error(`Session request '${requestId}' is not found.`);
    const { providerId, scopes, extensionId, extensionLabel } = request;
    // If this rejects or yields no session, the request stays in the list and can be executed
    // again.
    const session = await this.#find(providerId).provider.createSession(scopes);
    if (!session) return;
    // Removes this one request by identity. Others of the same extension with different scopes go
    // on waiting, unlike after #offerSignIn.
    this.#requests = this.#requests.filter(other => other !== request);
    this.#allow({ id: extensionId, label: extensionLabel }, providerId, session.account.id);
  }

  /** Names the extensions that used the account, and asks first. */
  async signOut(providerId: string, sessionId: string): Promise<void> {
    const sessions = await this.#providers.get(providerId)?.provider.getSessions();
    const session = sessions?.find(({ id }) => id === sessionId);
    // An unknown provider or session ends here quietly, without a dialog.
    if (!session) return;
    const label = session.account.label || session.account.id;
    const names = this.#usages
      .filter(usage => usage.providerId === providerId && usage.sessionId === sessionId)
      .map(({ extensionName }) => `\n- ${extensionName}`);
    const question =
      names.length > 0
        ? `The account '${label}' has been used by:\n${names.join('')}\n\nSign out from ${names.length > 1 ? 'these extensions' : 'this extension'}?`
        : `Sign out of the account '${label}'?`;
    if (!(await this.#ask('Sign Out?', question, ['Cancel', 'Sign Out'], 'Sign Out'))) return;
    // The usages go last: if the provider fails to remove the session, they are still there to be
    // named at the next attempt.
    await this.removeSession(providerId, sessionId);
    this.removeAccountUsage(providerId, sessionId);
  }

  /**
   * Neither asks the user nor touches the usages; signOut does both around this call.
   */
  async removeSession(providerId: string, sessionId: string): Promise<void> {
    await this.#find(providerId).provider.removeSession(sessionId);
  }

  addAccountUsage(providerId: string, sessionId: string, extensionId: string, extensionName: string): void {
    const isKnown = this.#usages.some(
      usage =>
        usage.providerId === providerId && usage.sessionId === sessionId && usage.extensionId === extensionId,
    );
    if (!isKnown) this.#usages = [...this.#usages, { providerId, sessionId, extensionId, extensionName }];
  }

  removeAccountUsage(providerId: string, sessionId: string): void {
    this.#usages = this.#usages.filter(
      usage => usage.providerId !== providerId || usage.sessionId !== sessionId,
    );
  }

  /**
   * Providers are queried at the same time and listed in the order of their registration.
   * Promise.all would fail as a whole if one query did, which #listAccounts prevents by turning
   * failures into an empty list.
   */
  async getAuthenticationProvidersInfo(): Promise<AuthenticationProviderInfo[]> {
    return Promise.all(
      Array.from(this.#providers.values(), async ({ id, label, provider, options }) => {
        // Requests are shown just while this list is empty. They aren't deleted when it isn't, so
        // they can reappear after a sign-out, and they also show when the listing failed.
        const accounts = await this.#listAccounts(id, provider);
        return {
          id,
          displayName: label,
          accounts,
          sessionRequests:
            accounts.length > 0 ? [] : this.#requests.filter(({ providerId }) => providerId === id),
          images: options.images,
        };
      }),
    );
  }

  /** A provider that fails or doesn't answer hides none of the others. */
  async #listAccounts(
    id: string,
    provider: AuthenticationProvider,
  ): Promise<AuthenticationProviderInfo['accounts']> {
    try {
      // The call itself is inside the try, so a provider that throws before returning a promise is
      // caught as well.
      const sessions = await raceWithTimeout(provider.getSessions(), LISTING_TIMEOUT, 'Listing them');
      return sessions.map(session => ({ id: session.id, label: session.account.label }));
    } catch (error: unknown) {
      console.error(`Authentication provider ${id} does not list its sessions`, error);
      return [];
    }
  }
}
