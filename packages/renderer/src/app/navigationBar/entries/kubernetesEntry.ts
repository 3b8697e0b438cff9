import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import { fromStore } from 'svelte/store';
import AuthenticationIcon from '../../../icons/AuthenticationIcon.svelte';
import ConfigMapSecretIcon from '../../../icons/ConfigMapSecretIcon.svelte';
import CronJobIcon from '../../../icons/CronJobIcon.svelte';
import DeploymentIcon from '../../../icons/DeploymentIcon.svelte';
import IngressRouteIcon from '../../../icons/IngressRouteIcon.svelte';
import JobIcon from '../../../icons/JobIcon.svelte';
import KubernetesIcon from '../../../icons/KubernetesIcon.svelte';
import NodeIcon from '../../../icons/NodeIcon.svelte';
import PodIcon from '../../../icons/PodIcon.svelte';
import PvcIcon from '../../../icons/PvcIcon.svelte';
import ServiceIcon from '../../../icons/ServiceIcon.svelte';
import { kubernetesNoCurrentContext } from '../../../kubernetes/context/kubernetesContexts.ts';
import { kubernetesCurrentCounts } from '../../../kubernetes/context/kubernetesStates.ts';
import { kubernetesCurrentContextPortForwards } from '../../../kubernetes/portForward/kubernetesPortForwards.ts';
import type { NavigationEntry, NavigationIcon } from '../NavigationEntry.ts';
import { createNavigationEntry } from './createNavigationEntry.ts';

export const KUBERNETES = 'Kubernetes';

const LINK = '/kubernetes';

type IconComponent = Extract<NavigationIcon, { iconComponent: unknown }>['iconComponent'];

interface SubmenuPage {
  path: string;
  icon: IconComponent;
  /** What the page lists. */
  resources?: readonly KubernetesResourceName[];
}

const PAGES: Record<string, SubmenuPage> = {
  Dashboard: { path: 'dashboard', icon: KubernetesIcon },
  Nodes: { path: 'nodes', icon: NodeIcon, resources: ['nodes'] },
  Deployments: { path: 'deployments', icon: DeploymentIcon, resources: ['deployments'] },
  Pods: { path: 'pods', icon: PodIcon, resources: ['pods'] },
  Services: { path: 'services', icon: ServiceIcon, resources: ['services'] },
  'Ingresses & Routes': {
    path: 'ingressesRoutes',
    icon: IngressRouteIcon,
    resources: ['ingresses', 'routes'],
  },
  'Persistent Volume Claims': {
    path: 'persistentvolumeclaims',
    icon: PvcIcon,
    resources: ['persistentvolumeclaims'],
  },
  'ConfigMaps & Secrets': {
    path: 'configmapsSecrets',
    icon: ConfigMapSecretIcon,
    resources: ['configmaps', 'secrets'],
  },
  Jobs: { path: 'jobs', icon: JobIcon, resources: ['jobs'] },
  CronJobs: { path: 'cronjobs', icon: CronJobIcon, resources: ['cronjobs'] },
};

/** Its pages are there only while a context is current. */
export function createKubernetesEntry(): NavigationEntry {
  const noContext = fromStore(kubernetesNoCurrentContext);
  const counts = fromStore(kubernetesCurrentCounts);
  const forwards = fromStore(kubernetesCurrentContextPortForwards);
  const items = [
    ...Object.entries(PAGES).map(([name, { path, icon, resources = [] }]) =>
      kubernetesNavigationEntry(name, path, icon, () => counts.current(resources)),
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
