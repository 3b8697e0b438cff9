/*
 * Subscribes to three channels and turns their messages into window events or moves of the router;
 * nothing is returned by which to unsubscribe.
 */
import { goToKubernetesResource } from '../kubernetes/goToKubernetesResource.ts';
import { kubernetesKindPath } from '../kubernetes/kubernetesKindPath.ts';
import { router } from '../navigation/Router.ts';

/** Does on the page what the main process asks for. */
export function followMainProcess(events: Window['events']): void {
  events.receive('context-menu:visible', visible => {
    window.dispatchEvent(new Event(visible ? 'tooltip-hide' : 'tooltip-show'));
  });
  events.receive('show-release-notes', () => router.goto('/'));
  events.receive('kubernetes-navigation', ({ kind, name, namespace }) => {
    // An empty name counts as none, and opens the list of the kind.
    if (name) goToKubernetesResource(kind, name, namespace);
    else router.goto(`/kubernetes/${kubernetesKindPath(kind)}`);
  });
}
