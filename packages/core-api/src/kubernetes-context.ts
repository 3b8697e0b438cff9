import type { Cluster, User } from '@kubernetes/client-node';

/** A cluster of the kubeconfig, without what is needed to connect to it. */
export interface KubernetesCluster
  extends Pick<Cluster, 'name' | 'server' | 'skipTLSVerify' | 'tlsServerName'> {}

/** A user of the kubeconfig. The credentials never leave the main process. */
export type KubernetesUser = Pick<User, 'name'> & { [Credential in Exclude<keyof User, 'name'>]?: never };

/** A context of the kubeconfig. */
export interface KubernetesContext {
  name: string;
  cluster: string;
  user: string;
  namespace?: string;
  /** It is the current one. */
  currentContext: boolean;
  /** Absent when the kubeconfig lacks the cluster. */
  clusterInfo?: KubernetesCluster;
}

/**
 * Where an object was when it was shown. What is asked for it happens only while these are the current context and namespace,
 * so that nothing of the same name elsewhere is hit.
 */
export interface KubernetesScope {
  contextName: string;
  namespace: string;
}
