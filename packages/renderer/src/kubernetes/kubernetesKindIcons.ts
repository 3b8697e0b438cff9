/*
 * Maps the kinds of objects to their icons, with the Kubernetes icon for a kind that has no entry.
 */
import type { IconType } from '@velkor-desktop/ui';
import ConfigMapSecretIcon from '../icons/ConfigMapSecretIcon.svelte';
import CronJobIcon from '../icons/CronJobIcon.svelte';
import DeploymentIcon from '../icons/DeploymentIcon.svelte';
import IngressRouteIcon from '../icons/IngressRouteIcon.svelte';
import JobIcon from '../icons/JobIcon.svelte';
import KubernetesIcon from '../icons/KubernetesIcon.svelte';
import NodeIcon from '../icons/NodeIcon.svelte';
import PodIcon from '../icons/PodIcon.svelte';
import PvcIcon from '../icons/PvcIcon.svelte';
import ServiceIcon from '../icons/ServiceIcon.svelte';

/**
 * The keys are kinds as the objects spell them, singular and capitalized. Kinds that share a list
 * share an icon, too: Ingress with Route, ConfigMap with Secret.
 */
const kubernetesKindIcons = new Map<string, IconType>([
  ['Node', NodeIcon],
  ['Deployment', DeploymentIcon],
  ['Pod', PodIcon],
  ['Service', ServiceIcon],
  ['Ingress', IngressRouteIcon],
  ['Route', IngressRouteIcon],
  ['ConfigMap', ConfigMapSecretIcon],
  ['Secret', ConfigMapSecretIcon],
  ['PersistentVolumeClaim', PvcIcon],
  ['CronJob', CronJobIcon],
  ['Job', JobIcon],
]);

/**
 * The case matters: 'pod' isn't found and gets the Kubernetes icon.
 */
export function iconOfKind(kind: string): IconType {
  return kubernetesKindIcons.get(kind) ?? KubernetesIcon;
}
