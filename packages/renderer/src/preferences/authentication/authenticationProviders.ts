/*
 * Holds the authentication providers in a store that starts empty, and on import sets up an
 * EventFedStore with the update event and the bridge call that loads them.
 */
import type { AuthenticationProviderInfo } from '@velkor-desktop/core-api/authentication-provider-info';
import { writable } from 'svelte/store';
import AuthenticationIcon from '../../icons/AuthenticationIcon.svelte';
import { EventFedStore } from '../../stores/EventFedStore.ts';

export const authenticationProviders = writable<AuthenticationProviderInfo[]>([]);

new EventFedStore({
  name: 'auth providers',
  store: authenticationProviders,
  events: ['authentication-provider-update'],
  load: () => window.getAuthenticationProvidersInfo(),
  icon: AuthenticationIcon,
}).setup();
