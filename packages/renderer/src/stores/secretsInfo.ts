/*
 * Keeps the secrets that window.listSecrets returns and derives from them those that match the
 * search. Loads wait for startedGate, then follow extension, provider and secret events. Unlike a
 * list of records with actions, this one is changed here by loads alone.
 */
import type { SecretInfo } from '@velkor-desktop/core-api/secret-info';
import { writable } from 'svelte/store';
import SecretIcon from '../icons/SecretIcon.svelte';
import { EventFedStore } from './EventFedStore.ts';
import { filterByText } from './filterByText.ts';
import { startedGate } from './startedGate.ts';

/** The secrets that engines keep for their containers. */
export const secretsInfo = writable<SecretInfo[]>([]);

/** What the secrets list searches for. */
export const searchPattern = writable('');

export const filtered = filterByText(secretsInfo, searchPattern);

new EventFedStore(
  'secrets',
  secretsInfo,
  startedGate(),
  ['extension-started', 'provider-change', 'extensions-started', 'secret-event'],
  ['extensions-already-started'],
  () => window.listSecrets(),
  SecretIcon,
).setupWithDebounce();
