/*
 * Builds the Kubernetes entry, a submenu with a dashboard, one item for each resource list and the
 * port forwards. What changes is read through the stores when somebody asks: the counters, and
 * whether a context is current.
 */
import { fromStore } from 'svelte/store';
import AuthenticationIcon from '../../../icons/AuthenticationIcon.svelte';
import KubernetesIcon from '../../../icons/KubernetesIcon.svelte';
import { kubernetesNoCurrentContext } from '../../../kubernetes/context/kubernetesContexts.ts';
import { kubernetesCurrentCounts } from '../../../kubernetes/context/kubernetesStates.ts';
import { kubernetesLists } from '../../../kubernetes/kubernetesLists.ts';
import { kubernetesCurrentContextPortForwards } from '../../../kubernetes/portForward/kubernetesPortForwards.ts';
import type { NavigationEntry, NavigationIcon } from '../NavigationEntry.ts';
import { createNavigationEntry } from './createNavigationEntry.ts';

export const KUBERNETES = 'Kubernetes';

const LINK = '/kubernetes';

type IconComponent = Extract<NavigationIcon, { iconComponent: unknown }>['iconComponent'];

/** Its pages are there only while a context is current. */
export function createKubernetesEntry(): NavigationEntry {
  const noContext = fromStore(kubernetesNoCurrentContext);
  const counts = fromStore(kubernetesCurrentCounts);
  const forwards = fromStore(kubernetesCurrentContextPortForwards);
  // Made once and kept for the life of the entry; the functions read the stores only when a
  // counter is asked for. A list that covers several resources passes them all to one count, and 0
  // stands in while there is none.
  const items = [
    kubernetesNavigationEntry('Dashboard', 'dashboard', KubernetesIcon, () => 0),
    ...kubernetesLists.map(({ name, path, icon, resources }) =>
      kubernetesNavigationEntry(
        name,
        path,
        icon,
        () => counts.current(resources.map(({ resource }) => resource)) ?? 0,
      ),
    ),
    kubernetesNavigationEntry(
      'Port Forwarding',
      'portForward',
      AuthenticationIcon,
      () => forwards.current.length,
    ),
  ];
  return createNavigationEntry({
    name: KUBERNETES,
    icon: { iconComponent: KubernetesIcon },
    link: LINK,
    type: 'submenu',
    // Without a context the items are held back, not thrown away, so the same ones return with the
    // next context.
    items: () => (noContext.current ? [] : items),
  });
}

function kubernetesNavigationEntry(
  name: string,
  path: string,
  iconComponent: IconComponent,
  counter: () => number,
): NavigationEntry {
  return createNavigationEntry({ name, icon: { iconComponent }, link: `${LINK}/${path}`, counter });
}
