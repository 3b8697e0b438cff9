/*
 * Reads the pod anew for its "app" label, then turns the routes with the same label into names and
 * addresses.
 */
import type { PodUI } from './KubePodUtils.ts';

export interface PodRoute {
  name: string;
  url: string;
}

/** The routes that lead to a pod: those of the same application. */
export async function findPodRoutes({ name, scope: { namespace } }: PodUI): Promise<PodRoute[]> {
  const { metadata } = await window.kubernetesReadNamespacedPod(name, namespace);
  const app = metadata?.labels?.app;
  // Without this, a pod that has no label would match the routes that have none either.
  if (!app) return [];
  const routes = await window.kubernetesListRoutes();
  return routes
    .filter(route => route.metadata?.labels?.app === app)
    .map(({ metadata, spec }) => ({
      name: metadata?.name ?? '',
      url: `${spec?.tls ? 'https' : 'http'}://${spec?.host ?? ''}`,
    }));
}
