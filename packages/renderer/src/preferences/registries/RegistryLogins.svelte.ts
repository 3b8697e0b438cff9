import type { Registry } from '@velkor-desktop/core-api/image-registry';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { SvelteMap } from 'svelte/reactivity';
import { showFailure } from '../../dialogs/showFailure.ts';
import type { RegistryInfo } from './registriesInfos.ts';

/** What the user enters for a registry, and why it wasn't taken. */
export class RegistryLogin {
  serverUrl = $state('');
  username = $state('');
  secret = $state('');
  error = $state('');
  /** The registry is being asked whether it takes the login. */
  inProgress = $state(false);
  /** The server that the user trusts without a valid certificate. */
  trusted?: string;
  /** Keeps the main process from taking the login once it is cancelled. */
  tokenId?: number;
  isCancelled = false;

  constructor({ serverUrl = '', username = '', secret = '' }: Partial<Registry> = {}) {
    this.serverUrl = serverUrl;
    this.username = username;
    this.secret = secret;
  }

  get isComplete(): boolean {
    return [this.serverUrl, this.username, this.secret].every(text => text.trim() !== '');
  }

  async cancel(): Promise<void> {
    this.isCancelled = true;
    if (this.tokenId !== undefined) await window.cancelToken(this.tokenId);
  }
}

const UNTRUSTED =
  /unable to verify the first certificate|unable to get local issuer certificate|self[- ]signed certificate/;

/** The logins of the registries page: a new one, and changed ones of registries that are there already. */
export class RegistryLogins {
  /** Where the new login is entered: in the dialog, or in the row of the suggestion with this address. */
  place = $state<'dialog' | { suggestion: string }>();
  added = $state.raw(new RegistryLogin());
  readonly #changed = new SvelteMap<string, RegistryLogin>();

  /** Begins a new login. One that is being asked about goes on. */
  begin(place: RegistryLogins['place'], serverUrl = ''): void {
    this.place = place;
    this.added = new RegistryLogin({ serverUrl });
  }

  async cancel(): Promise<void> {
    const { added } = this;
    this.begin(undefined);
    await added.cancel();
  }

  async add(): Promise<void> {
    const login = this.added;
    login.serverUrl = login.serverUrl.trim().replace(/^https?:\/\/|\/+$/gi, '');
    const [username, secret] = [login.username.trim(), login.secret.trim()];
    const isAdded = await this.#submit(login, async (tokenId, insecure) => {
      // Extensions bring the providers, perhaps only after the page was opened.
      const [source = ''] = await window.getImageRegistryProviderNames();
      const registry = { source, serverUrl: login.serverUrl, username, secret, insecure };
      await window.createImageRegistry(source, registry, tokenId);
    });
    if (login.isCancelled) return;
    if (this.added === login) {
      if (isAdded) this.begin(undefined);
    } else if (!isAdded) {
      // The user has gone on to the next registry, and its fields don't show the error.
      await showFailure(`Unable to add ${login.serverUrl}`, login.error);
    }
  }

  /** The changed login of a registry; none while it isn't being changed. */
  changeOf(registry: Registry): RegistryLogin | undefined {
    return this.#changed.get(keyOf(registry));
  }

  beginChange(registry: Registry): void {
    this.#changed.set(keyOf(registry), new RegistryLogin(registry));
  }

  async cancelChange(registry: Registry): Promise<void> {
    const login = this.changeOf(registry);
    this.#changed.delete(keyOf(registry));
    await login?.cancel();
  }

  async change({ name: _name, icon: _icon, ...registry }: RegistryInfo): Promise<void> {
    const login = this.changeOf(registry);
    if (!login) return;
    const { username, secret } = login;
    const isChanged = await this.#submit(login, (tokenId, insecure = registry.insecure) =>
      window.updateImageRegistry({ ...registry, username, secret, insecure }, tokenId),
    );
    if (isChanged && !login.isCancelled) this.#changed.delete(keyOf(registry));
  }

  /** Answers whether the registry took the login. */
  async #submit(
    login: RegistryLogin,
    send: (tokenId: number, insecure?: boolean) => Promise<void>,
  ): Promise<boolean> {
    login.inProgress = true;
    login.error = '';
    try {
      const tokenId = await window.getCancellableTokenSource();
      login.tokenId = tokenId;
      if (login.isCancelled) return false;
      try {
        await send(tokenId, login.trusted === login.serverUrl || undefined);
      } catch (error: unknown) {
        const isUntrusted = !login.isCancelled && UNTRUSTED.test(messageOf(error));
        if (!isUntrusted || !(await this.#isAcceptedUntrusted())) throw error;
        login.trusted = login.serverUrl;
        await send(tokenId, true);
      }
      return true;
    } catch (error: unknown) {
      login.error = messageOf(error);
      return false;
    } finally {
      login.inProgress = false;
    }
  }

  async #isAcceptedUntrusted(): Promise<boolean> {
    const { place } = this;
    // The question takes the place of the dialog.
    if (place === 'dialog') this.place = undefined;
    try {
      const { response } = await window.showMessageBox({
        title: 'Add Untrusted Registry?',
        type: 'warning',
        message:
          'The certificate for this registry is not trusted / verifiable. Would you like to still add it?',
        buttons: ['Add', 'Cancel'],
      });
      return response === 'Add';
    } finally {
      this.place = place;
    }
  }
}

/** There may be several users of one registry. */
function keyOf({ source, serverUrl, username }: Registry): string {
  return JSON.stringify([source, serverUrl, username]);
}
