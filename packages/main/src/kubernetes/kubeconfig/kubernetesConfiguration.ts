/*
 * Builds the preferences node for Kubernetes: the path of the kubeconfig file, a switch for how
 * contexts are monitored, and a hidden one. It has no effects of its own.
 */
import type { IConfigurationNode } from '@velkor-desktop/core-api/configuration';

/**
 * The default path is handed in, whereas the one in the description is fixed text and doesn't
 * follow it.
 */
export function kubernetesConfiguration(defaultKubeconfig: string): IConfigurationNode {
  return {
    id: 'preferences.kubernetes',
    title: 'Kubernetes',
    type: 'object',
    properties: {
      'kubernetes.Kubeconfig': {
        description:
          'Path to the Kubeconfig file for accessing clusters. (Default is usually ~/.kube/config)',
        type: 'string',
        format: 'file',
        default: defaultKubeconfig,
      },
      'kubernetes.statesExperimental': {
        description: 'Use new version of Kubernetes contexts monitoring (needs restart)',
        type: 'boolean',
        default: true,
      },
      'kubernetes.useInternalKubernetes': {
        description: 'Use internal Kubernetes',
        type: 'boolean',
        default: true,
        hidden: true,
      },
    },
  };
}
