import type { AuthenticationProviderInfo } from '@velkor-desktop/core-api/authentication-provider-info';
import { writable } from 'svelte/store';
import AuthenticationIcon from '../../icons/AuthenticationIcon.svelte';
import { EventFedStore } from '../../stores/EventFedStore.ts';
import { startedGate } from '../../stores/startedGate.ts';

export const authenticationProviders = writable<AuthenticationProviderInfo[]>([]);

new EventFedStore(
  'auth providers',
  authenticationProviders,
  startedGate(),
  ['authentication-provider-update'],
  ['extensions-already-started'],
  () => window.getAuthenticationProvidersInfo(),
  AuthenticationIcon,
).setup();
