/*
 * Holds the proxy choice and addresses while the user edits them, and moves them to and from the
 * main process. Loading merges the current settings, the stored ones and the manual values kept in
 * a cache outside the form, so these outlast it. Updating sends the choice first and the addresses
 * after it, then loads again to show what was really taken over.
 */
import { PROXY_CONFIG_KEYS, ProxyState } from '@velkor-desktop/core-api';
import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';
import { describeProxyUpdate } from './describeProxyUpdate.ts';
import { proxyManualValuesCache } from './proxyManualValuesCache.ts';

type ProxyField = keyof ProxySettings;

const KEYS = {
  httpProxy: PROXY_CONFIG_KEYS.HTTP,
  httpsProxy: PROXY_CONFIG_KEYS.HTTPS,
  noProxy: PROXY_CONFIG_KEYS.NO_PROXY,
} as const;
const FIELDS: readonly ProxyField[] = ['httpProxy', 'httpsProxy', 'noProxy'];

/** How the application is to reach the network, as the user chooses it before the update. */
export class ProxyForm {
  /**
   * Until loading has finished this also keeps every field closed, since only the manual choice
   * allows editing.
   */
  state = $state<ProxyState>(ProxyState.PROXY_SYSTEM);
  settings = $state({ httpProxy: '', httpsProxy: '', noProxy: '' });
  isUpdating = $state(false);
  error = $state('');
  #lockedKeys = $state.raw<ReadonlySet<string>>(new Set());

  get isStateLocked(): boolean {
    return this.#lockedKeys.has(PROXY_CONFIG_KEYS.ENABLED);
  }

  isLocked(field: ProxyField): boolean {
    return this.#lockedKeys.has(KEYS[field]);
  }

  canEdit(field: ProxyField): boolean {
    return this.state === ProxyState.PROXY_MANUAL && !this.isLocked(field);
  }

  async load(): Promise<void> {
    try {
      // If one of the four reads fails, nothing below runs: the form keeps its former values and
      // shows the error.
      const [state, current, records, stored] = await Promise.all([
        window.getProxyState(),
        window.getProxySettings(),
        window.getConfigurationProperties(),
        this.#readStored(),
      ]);
      // In manual mode the current settings win; otherwise the kept manual values come first, then
      // the current ones, then the stored ones.
      const isManual = state === ProxyState.PROXY_MANUAL;
      this.#lockedKeys = new Set(Object.values(PROXY_CONFIG_KEYS).filter(key => records[key]?.locked));
      // While no proxy is used there are no current ones, but the user's are still stored.
      const shown = (!isManual && proxyManualValuesCache.settings) || (current ?? stored);
      for (const field of FIELDS) {
        // A locked field shows its stored value, unless that is empty; then it falls back like the
        // others.
        this.settings[field] = (this.isLocked(field) && stored[field]) || (shown[field] ?? '');
      }
      // Has to come before the values are kept, because that step looks at the new choice.
      this.state = state;
      this.keepManualValues();
    } catch (error: unknown) {
      this.error = failureOf(error).message;
    }
  }

  async #readStored(): Promise<ProxySettings> {
    const read = async (field: ProxyField): Promise<[ProxyField, string | undefined]> => {
      const value = await window.getConfigurationValue(KEYS[field]);
      return [field, typeof value === 'string' ? value : undefined];
    };
    return Object.fromEntries(await Promise.all(FIELDS.map(read)));
  }

  async update(): Promise<void> {
    this.isUpdating = true;
    this.error = '';
    try {
      // Copied before the first wait, so typing during the update doesn't change what is sent.
      const settings = { ...this.settings };
      await window.setProxyState(this.state);
      if (this.state !== ProxyState.PROXY_SYSTEM) await window.updateProxySettings(settings);
      // An address without its scheme has been completed.
      await this.load();
      const outcome = describeProxyUpdate(await window.getProviderInfos());
      // Not awaited: the form is released while the message is still open.
      void window.showMessageBox({ title: 'Proxy Settings Updated', ...outcome, buttons: ['Dismiss'] });
    } catch (error: unknown) {
      this.error = failureOf(error).message;
    } finally {
      this.isUpdating = false;
    }
  }

  /** The user may come back to them after having tried another way. */
  keepManualValues(): void {
    // A copy, as later typing would otherwise change the kept values too.
    if (this.state === ProxyState.PROXY_MANUAL) proxyManualValuesCache.settings = { ...this.settings };
  }
}
