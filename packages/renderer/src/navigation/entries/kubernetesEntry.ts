/*
 * Builds the navigation entry for Kubernetes: a submenu whose pages come from one table, each with
 * a link below the submenu's own. The pages are created once per call, and whether they are listed
 * is decided each time the items are asked for.
 */
import { fromStore } from 'svelte/store';
import AuthenticationIcon from '../../icons/AuthenticationIcon.svelte';
import ConfigMapSecretIcon from '../../icons/ConfigMapSecretIcon.svelte';
import CronJobIcon from '../../icons/CronJobIcon.svelte';
import DeploymentIcon from '../../icons/DeploymentIcon.svelte';
import IngressRouteIcon from '../../icons/IngressRouteIcon.svelte';
import JobIcon from '../../icons/JobIcon.svelte';
import KubernetesIcon from '../../icons/KubernetesIcon.svelte';
import NodeIcon from '../../icons/NodeIcon.svelte';
import PodIcon from '../../icons/PodIcon.svelte';
import PvcIcon from '../../icons/PvcIcon.svelte';
import ServiceIcon from '../../icons/ServiceIcon.svelte';
import { kubernetesNoCurrentContext } from '../../stores/kubernetesContexts.ts';
import type { NavigationEntry } from '../NavigationEntry.ts';
import { createNavigationEntry } from './createNavigationEntry.ts';

export const KUBERNETES = 'Kubernetes';

/**
 * Also the prefix of the page links: "nodes" becomes "/kubernetes/nodes".
 */
const LINK = '/kubernetes';

/**
 * Title, last segment of the link and icon, in the order in which they are listed. Segments are
 * compared exactly when routes are matched, so the capitals in "ingressesRoutes" matter.
 */
const PAGES = [
  ['Dashboard', 'dashboard', KubernetesIcon],
  ['Nodes', 'nodes', NodeIcon],
  ['Deployments', 'deployments', DeploymentIcon],
  ['Pods', 'pods', PodIcon],
  ['Services', 'services', ServiceIcon],
  ['Ingresses & Routes', 'ingressesRoutes', IngressRouteIcon],
  ['Persistent Volume Claims', 'persistentvolumeclaims', PvcIcon],
  ['ConfigMaps & Secrets', 'configmapsSecrets', ConfigMapSecretIcon],
  ['Jobs', 'jobs', JobIcon],
  ['CronJobs', 'cronjobs', CronJobIcon],
  ['Port Forwarding', 'portForward', AuthenticationIcon],
] as const;

/** Its pages are there only while a context is current. */
export function createKubernetesEntry(): NavigationEntry {
  const noContext = fromStore(kubernetesNoCurrentContext);
  const items = PAGES.map(([name, path, iconComponent]) =>
    createNavigationEntry({ name, icon: { iconComponent }, link: `${LINK}/${path}` }),
  );
  return createNavigationEntry({
    name: KUBERNETES,
    icon: { iconComponent: KubernetesIcon },
    link: LINK,
    type: 'submenu',
    // The store is read inside the function, so that a reactive caller is run again when the
    // context comes or goes.
    items: () => (noContext.current ? [] : items),
  });
}
