/*
 * Looks up a kind's icon among the listed pages, with the Kubernetes icon for others.
 */
import type { IconType } from '@velkor-desktop/ui';
import KubernetesIcon from '../icons/KubernetesIcon.svelte';
import { kubernetesKindPages } from './kubernetesKindPages.ts';

export function iconOfKind(kind: string): IconType {
  return kubernetesKindPages.get(kind)?.icon ?? KubernetesIcon;
}
