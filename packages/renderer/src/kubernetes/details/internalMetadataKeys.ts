/** Labels and annotations that tools write for themselves. */
const KEYS = new Set([
  'kubectl.kubernetes.io/last-applied-configuration',
  'kubernetes.io/created-by',
  'deployment.kubernetes.io/desired-replicas',
  'deployment.kubernetes.io/max-replicas',
  'deployment.kubernetes.io/revision',
  'deploy.kubernetes.io/revision',
  'kubernetes.io/service-account.name',
  'kubernetes.io/service-account.uid',
  'pod-template-hash',
  'controller-revision-hash',
  'statefulset.kubernetes.io/pod-name',
  'autoscaling.alpha.kubernetes.io/conditions',
  'autoscaling.alpha.kubernetes.io/current-metrics',
  'autoscaling.alpha.kubernetes.io/metrics',
]);

/**
 * The closing slash keeps a prefix from matching a longer domain. A subdomain needs an entry of
 * its own: 'meta.helm.sh/' doesn't start with 'helm.sh/'.
 */
const PREFIXES = [
  'cilium.io/',
  'projectcalico.org/',
  'flannel.alpha.coreos.com/',
  'helm.sh/',
  'meta.helm.sh/',
  'nginx.ingress.kubernetes.io/',
  'traefik.ingress.kubernetes.io/',
  'cert-manager.io/',
  'dashboard.kubernetes.io/',
  'config.kubernetes.io/',
  'field.cattle.io/',
  'argocd.argoproj.io/',
];

/**
 * A key counts if it is listed whole or starts with one of the prefixes, in exactly this case:
 * 'helm.sh/chart' does, 'helm.sh' alone doesn't.
 */
export function isInternalMetadataKey(key: string): boolean {
  return KEYS.has(key) || PREFIXES.some(prefix => key.startsWith(prefix));
}
