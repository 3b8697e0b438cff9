import { router } from '../navigation/Router.ts';
import { encodeSegment } from '../navigation/routeSegment.ts';
import { kubernetesKindPath } from './kubernetesKindPath.ts';

const KINDS_IN_SHARED_LISTS = ['Ingress', 'Route', 'ConfigMap', 'Secret'];

/** Shows the summary of a resource. */
export function goToKubernetesResource(kind: string, name: string, namespace?: string): void {
  const segments = [kubernetesKindPath(kind)];
  if (namespace && KINDS_IN_SHARED_LISTS.includes(kind)) segments.push(kind.toLowerCase());
  segments.push(name);
  if (namespace) segments.push(namespace);
  router.goto(`/kubernetes/${segments.map(encodeSegment).join('/')}/summary`);
}
