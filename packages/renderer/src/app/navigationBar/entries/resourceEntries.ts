/*
 * Builds the navigation entries for containers, pods, images, volumes, networks and secrets. Each
 * pairs a store with a function that turns one record into a destination: a page, the parameters
 * that identify the record there, and a readable name. `createResourceEntry` adds what they share:
 * the counter, the icon, the engine for the name and a last destination for the list itself.
 * Counters and destinations are computed when read, so the entries follow their stores.
 */
import { NavigationPage, type NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import { ContainerIcon } from '@velkor-desktop/ui';
import { fromStore, type Readable } from 'svelte/store';
import { containersInfos } from '../../../containers/containersInfos.ts';
import { nameWithEngine } from '../../../engines/nameWithEngine.ts';
import ImageIcon from '../../../icons/ImageIcon.svelte';
import NetworkIcon from '../../../icons/NetworkIcon.svelte';
import PodIcon from '../../../icons/PodIcon.svelte';
import SecretIcon from '../../../icons/SecretIcon.svelte';
import VolumeIcon from '../../../icons/VolumeIcon.svelte';
import { NO_NAME } from '../../../images/ImageInfoUI.ts';
import { imagesInfos } from '../../../images/imagesInfos.ts';
import { networksListInfo } from '../../../networks/networksListInfo.ts';
import { podsInfos } from '../../../pods/podsInfos.ts';
import { secretsInfo } from '../../../secrets/secretsInfo.ts';
import { volumeListInfos } from '../../../volumes/volumeListInfos.ts';
import type { NavigationEntry, NavigationIcon } from '../NavigationEntry.ts';
import { createNavigationEntry } from './createNavigationEntry.ts';

type Destination = NavigationRequest & { name: string };

/** The entries for what engines keep. */
export function createResourceEntries(): NavigationEntry[] {
  return [
    createResourceEntry(
      'Containers',
      { page: NavigationPage.CONTAINERS },
      ContainerIcon,
      containersInfos,
      ({ id, name, names }) => ({
        page: NavigationPage.CONTAINER_SUMMARY,
        parameters: { id },
        name: `Container: ${names[0]?.replace(/^\//, '') ?? name}`,
      }),
    ),
    createResourceEntry(
      'Pods',
      { page: NavigationPage.VELKOR_PODS },
      PodIcon,
      podsInfos,
      ({ name, engineId }) => ({
        page: NavigationPage.VELKOR_POD_SUMMARY,
        parameters: { name, engineId },
        name: `Pod: ${name}`,
      }),
    ),
    createResourceEntry(
      'Images',
      { page: NavigationPage.IMAGES },
      ImageIcon,
      imagesInfos,
      ({ Id: id, engineId, RepoTags }) => {
        // `RepoTags` may be null, missing or empty; each ends in `NO_NAME`.
        const tag = RepoTags?.[0] ?? NO_NAME;
        // Engines also call an image without a name "<none>:<none>".
        const name = tag.startsWith(NO_NAME) ? id.replace(/^sha256:/, '').slice(0, 12) : tag;
        // The page gets `tag` as it is, even when it is the placeholder; only the shown name falls
        // back to the id. Of `sha256:` and 64 digits, the first 12 digits remain.
        return {
          page: NavigationPage.IMAGE,
          parameters: { id, engineId, tag },
          name: `Image: ${name}`,
        };
      },
    ),
    createResourceEntry(
      'Volumes',
      { page: NavigationPage.VOLUMES },
      VolumeIcon,
      volumeListInfos,
      ({ name, shortName, engineId }) => ({
        page: NavigationPage.VOLUME,
        parameters: { name, engineId },
        name: `Volume: ${shortName}`,
      }),
    ),
    createResourceEntry(
      'Networks',
      { page: NavigationPage.NETWORKS },
      NetworkIcon,
      networksListInfo,
      ({ name, engineId }) => ({
        page: NavigationPage.NETWORK,
        parameters: { name, engineId },
        name: `Network: ${name}`,
      }),
    ),
    createResourceEntry(
      'Secrets',
      { page: NavigationPage.SECRETS },
      SecretIcon,
      secretsInfo,
      ({ Id: id, Name, engineId }) => ({
        page: NavigationPage.SECRET,
        parameters: { id, engineId },
        name: `Secret: ${Name}`,
      }),
    ),
  ];
}

/**
 * `name` is more than a label: in lower case it is the link, so `Containers` leads to
 * `/containers`, and it starts the name of the last destination. Records need an `engineId`
 * because the engine may become part of their name.
 */
function createResourceEntry<T extends { engineId: string }>(
  name: string,
  list: NavigationRequest,
  iconComponent: Extract<NavigationIcon, { iconComponent: unknown }>['iconComponent'],
  store: Readable<T[]>,
  destinationOf: (record: T) => Destination,
): NavigationEntry {
  const records = fromStore(store);
  const icon = { iconComponent };
  return createNavigationEntry({
    name,
    icon,
    link: `/${name.toLowerCase()}`,
    counter: () => records.current.length,
    // One destination for each record in the order of the store, then the list with its count. An
    // empty store still offers the list, as `Pods (0)`.
    destinations: () => [
      ...records.current.map(record => {
        const destination = destinationOf(record);
        // The new name has to come after the spread, which would otherwise put the bare one back.
        return { ...destination, icon, name: nameWithEngine(destination.name, record.engineId) };
      }),
      { ...list, icon, name: `${name} (${records.current.length})` },
    ],
  });
}
