const SHARED_LISTS: Record<string, string> = {
  Ingress: 'ingressesRoutes',
  Route: 'ingressesRoutes',
  ConfigMap: 'configmapsSecrets',
  Secret: 'configmapsSecrets',
};

/** The segment under which a kind's list is found: "deployments" for "Deployment". */
export function kubernetesKindPath(kind: string): string {
  return SHARED_LISTS[kind] ?? `${kind.toLowerCase()}s`;
}
