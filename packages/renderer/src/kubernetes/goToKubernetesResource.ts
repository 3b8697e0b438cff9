/*
 * Builds the route of an object's summary from its kind, name and namespace, and has the router
 * open it.
 */
import { router } from '../navigation/Router.ts';
import { encodeSegment } from '../navigation/routeSegment.ts';
import { kubernetesKindPages } from './kubernetesKindPages.ts';
import { kubernetesKindPath } from './kubernetesKindPath.ts';

/** Shows the summary of a resource. */
export function goToKubernetesResource(kind: string, name: string, namespace?: string): void {
  const list = kubernetesKindPath(kind);
  // An Ingress with a namespace goes under 'ingressesRoutes/ingress'; an empty namespace counts as
  // none.
  const path = namespace
    ? [kubernetesKindPages.get(kind)?.detailsPath ?? list, encodeSegment(name), encodeSegment(namespace)]
    : [list, encodeSegment(name)];
  router.goto(`/kubernetes/${path.join('/')}/summary`);
}
