/*
 * Keeps the list of providers and counts their container connections by type. Loads come from the
 * listed events and also from a status callback per provider: loadProviderInfos registers one for
 * each id it has not met, and that callback calls reload, which fetches the list through the store
 * again. Loading and following thus feed each other, with the set of ids preventing repeated
 * registration and the throttle limiting the loads.
 */
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import { derived, writable } from 'svelte/store';
import { EventFedStore } from './EventFedStore.ts';
import { throttle } from './throttle.ts';

export const providerInfos = writable<ProviderInfo[]>([]);

/** The providers whose status is followed, by their internal ids. */
const providerStatusCallbackIds = new Set<string>();

/** How many engines run, or may, of each type. */
export const containerConnectionCount = derived(providerInfos, providers => {
  const count = { velkor: 0, docker: 0 };
  for (const { type, status } of providers.flatMap(({ containerConnections }) => containerConnections)) {
    // Starting and unknown connections count too. The check for an own key skips types other than
    // the two above, which would otherwise add NaN entries.
    if (status !== 'stopped' && Object.hasOwn(count, type)) count[type]++;
  }
  return count;
});

const info = new EventFedStore({
  name: 'providers',
  store: providerInfos,
  after: 'system-ready',
  events: [
    'extension-started',
    'extension-stopped',
    'provider-change',
    'provider-create',
    'provider-delete',
    'provider:update-status',
    'provider:update-warnings',
    'provider:update-version',
    'provider-container-connection-update-status',
    'provider-register-kubernetes-connection',
    'provider-unregister-kubernetes-connection',
    'provider-register-vm-connection',
    'provider-unregister-vm-connection',
    'extensions-started',
  ],
  pageEvents: ['provider-lifecycle-change'],
  load: loadProviderInfos,
}).setupWithPause();

const reload = throttle(() => {
  info.fetch().catch((error: unknown) => console.error('Failed to fetch providers', error));
});

async function loadProviderInfos(): Promise<ProviderInfo[]> {
  const providers = await window.getProviderInfos();
  for (const { internalId } of providers) {
    if (providerStatusCallbackIds.has(internalId)) continue;
    // Noted before the registration is awaited, so that a second load running meanwhile does not
    // register the same provider again.
    providerStatusCallbackIds.add(internalId);
    void followStatus(internalId);
  }
  return providers;
}

/**
 * Catches its own errors, since loadProviderInfos does not wait for it.
 */
async function followStatus(internalId: string): Promise<void> {
  try {
    await window.onDidUpdateProviderStatus(internalId, () => reload());
  } catch (error: unknown) {
    console.error('Failed to register onDidUpdateProviderStatus callback', error);
  }
}
