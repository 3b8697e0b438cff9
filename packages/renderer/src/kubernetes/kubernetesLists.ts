/*
 * Declares the Kubernetes lists, with the resources that each one shows and how their pages are
 * loaded and their objects deleted. It is plain data: the screens are functions that import them
 * when called, and deletion is handed to functions on window. kubernetesKindPages turns the table
 * round, from lists with resources to pages by kind, from which titles, icons and route segments
 * are read. A change of a path here therefore changes the routes that are built from it.
 */
import type { KubernetesScope } from '@velkor-desktop/core-api/kubernetes-context';
import type { KubernetesResourceName } from '@velkor-desktop/core-api/kubernetes-resources';
import type { DrawingProps } from '@velkor-desktop/ui';
import type { Component } from 'svelte';
import ConfigMapSecretIcon from '../icons/ConfigMapSecretIcon.svelte';
import CronJobIcon from '../icons/CronJobIcon.svelte';
import DeploymentIcon from '../icons/DeploymentIcon.svelte';
import IngressRouteIcon from '../icons/IngressRouteIcon.svelte';
import JobIcon from '../icons/JobIcon.svelte';
import NodeIcon from '../icons/NodeIcon.svelte';
import PodIcon from '../icons/PodIcon.svelte';
import PvcIcon from '../icons/PvcIcon.svelte';
import ServiceIcon from '../icons/ServiceIcon.svelte';

/** What a list shows: a resource with its details page. */
interface ListedResource {
  /**
   * Also the key into kubernetesKinds, from which kubernetesKindPages takes the kind; two entries
   * of one kind would overwrite each other there.
   */
  resource: KubernetesResourceName;
  /** What its details page is called, where the kind's own name doesn't read well. */
  title?: string;
  /**
   * The page gets both as text, so a resource without namespaces needs a page that does without
   * the second.
   */
  details: () => Promise<{ default: Component<{ name: string; namespace: string }> }>;
  /** Without it, nothing here deletes the objects. */
  remove?: (name: string, scope: KubernetesScope, uid: string) => Promise<void>;
}

/** A list of the Kubernetes pages: its place in the navigation, its card on the dashboard and its routes. */
export interface KubernetesList {
  /** Users' hidden menu entries are stored under it. */
  name: string;
  /** The segment of the routes. */
  path: string;
  icon: Component<DrawingProps>;
  /**
   * A function rather than the component, so that the screen's module is loaded once it is asked
   * for and not along with this table.
   */
  list: () => Promise<{ default: Component }>;
  /**
   * The type asks for at least one resource. With more than one, kubernetesKindPages adds the kind
   * to the route of the details, to keep objects of the same name apart.
   */
  resources: readonly [ListedResource, ...ListedResource[]];
  /** Some objects can be there and do nothing: the dashboard counts the others, too. */
  hasActive?: boolean;
}

/** In the order of the menu. */
export const kubernetesLists: readonly KubernetesList[] = [
  {
    name: 'Nodes',
    path: 'nodes',
    icon: NodeIcon,
    // The path is written out in the import, as the bundler has to find the module when it builds.
    // Nodes have no remove, so nothing here deletes them.
    list: () => import('./nodes/NodeListScreen.svelte'),
    resources: [{ resource: 'nodes', details: () => import('./nodes/NodeDetailsScreen.svelte') }],
    hasActive: true,
  },
  {
    name: 'Deployments',
    path: 'deployments',
    icon: DeploymentIcon,
    list: () => import('./deployments/DeploymentListScreen.svelte'),
    resources: [
      {
        resource: 'deployments',
        details: () => import('./deployments/DeploymentDetailsScreen.svelte'),
        // The function is looked up on window at the call, not when this module loads. The name,
        // scope and uid are passed on in that order, as in the type of remove.
        remove: (...shown) => window.kubernetesDeleteDeployment(...shown),
      },
    ],
    hasActive: true,
  },
  {
    name: 'Pods',
    path: 'pods',
    icon: PodIcon,
    list: () => import('./pods/KubePodListScreen.svelte'),
    resources: [
      {
        resource: 'pods',
        details: () => import('./pods/KubePodDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeletePod(...shown),
      },
    ],
  },
  {
    name: 'Services',
    path: 'services',
    icon: ServiceIcon,
    list: () => import('./services/KubeServiceListScreen.svelte'),
    resources: [
      {
        resource: 'services',
        details: () => import('./services/KubeServiceDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeleteService(...shown),
      },
    ],
  },
  {
    name: 'Ingresses & Routes',
    path: 'ingressesRoutes',
    icon: IngressRouteIcon,
    // This list holds two kinds, so their details are found under 'ingressesRoutes/ingress' and
    // 'ingressesRoutes/route', while both share the list's own path and icon.
    list: () => import('./ingressesRoutes/IngressRouteListScreen.svelte'),
    resources: [
      {
        resource: 'ingresses',
        details: () => import('./ingressesRoutes/IngressDetailsScreen.svelte'),
        // Each kind of a shared list has its own function, since the name alone doesn't tell which
        // of them is meant.
        remove: (...shown) => window.kubernetesDeleteIngress(...shown),
      },
      {
        resource: 'routes',
        details: () => import('./ingressesRoutes/RouteDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeleteRoute(...shown),
      },
    ],
  },
  {
    name: 'Persistent Volume Claims',
    path: 'persistentvolumeclaims',
    icon: PvcIcon,
    list: () => import('./persistentVolumeClaims/PvcListScreen.svelte'),
    resources: [
      {
        resource: 'persistentvolumeclaims',
        title: 'Persistent Volume Claim',
        // The title above becomes 'Persistent Volume Claim Details'; without it, the kind would
        // stand there as one word.
        details: () => import('./persistentVolumeClaims/PvcDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeletePersistentVolumeClaim(...shown),
      },
    ],
  },
  {
    name: 'ConfigMaps & Secrets',
    path: 'configmapsSecrets',
    icon: ConfigMapSecretIcon,
    // As with ingresses and routes, the details get a segment for their kind: a config map and a
    // secret may have the same name in one namespace.
    list: () => import('./configMapsSecrets/ConfigMapSecretListScreen.svelte'),
    resources: [
      {
        resource: 'configmaps',
        details: () => import('./configMapsSecrets/ConfigMapDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeleteConfigMap(...shown),
      },
      {
        resource: 'secrets',
        details: () => import('./configMapsSecrets/KubeSecretDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeleteSecret(...shown),
      },
    ],
  },
  {
    name: 'Jobs',
    path: 'jobs',
    icon: JobIcon,
    list: () => import('./jobs/JobListScreen.svelte'),
    resources: [
      {
        resource: 'jobs',
        details: () => import('./jobs/JobDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeleteJob(...shown),
      },
    ],
  },
  {
    name: 'CronJobs',
    path: 'cronjobs',
    icon: CronJobIcon,
    list: () => import('./cronJobs/CronJobListScreen.svelte'),
    resources: [
      {
        resource: 'cronjobs',
        // With a single resource in the list, the details begin at the list's own path,
        // 'cronjobs'.
        details: () => import('./cronJobs/CronJobDetailsScreen.svelte'),
        remove: (...shown) => window.kubernetesDeleteCronJob(...shown),
      },
    ],
  },
];
