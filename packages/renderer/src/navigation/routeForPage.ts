/*
 * Turns a request for a page into a path for the router. A table gives each page a pattern, and
 * its marks are filled in from the request's parameters, each value encoded so that it stays
 * within its own segment. Marks in a query go through the same encoding, so an `&` in a search
 * term can't begin another part of the query.
 */
import type { NavigationPage, NavigationRequest } from '@velkor-desktop/core-api/navigation-page';
import { encodeRouteText } from './encodeRouteText.ts';
import { encodeSegment } from './routeSegment.ts';

/** `{name}` stands for a parameter, `{name:base64}` for its Base64 form. */
const ROUTES: Record<NavigationPage, string> = {
  dashboard: '/',
  containers: '/containers',
  'container-export': '/containers/{id}/export',
  container: '/containers/{id}/',
  'container-summary': '/containers/{id}/summary',
  'existing-image-create-container': '/images/existing-image-create-container',
  'container-logs': '/containers/{id}/logs',
  'container-inspect': '/containers/{id}/inspect',
  'container-terminal': '/containers/{id}/terminal',
  'container-tty': '/containers/{id}/tty',
  'container-kube': '/containers/{id}/kube',
  images: '/images',
  'image-build': '/images/build?taskId={taskId}',
  'image-run': '/images/{id}/{engineId}/{tag:base64}/run/basic',
  image: '/images/{id}/{engineId}/{tag:base64}/summary',
  manifest: '/manifests/{id}/{engineId}/{tag:base64}/summary',
  'preferences-onboarding': '/preferences/onboarding/{extensionId}',
  pods: '/pods',
  pod: '/pods/velkor/{name}/{engineId}/',
  'pod-summary': '/pods/velkor/{name}/{engineId}/summary',
  volumes: '/volumes',
  volume: '/volumes/{name}/{engineId}/summary',
  contribution: '/contribs/{name}/',
  troubleshooting: '/troubleshooting/repair-connections',
  help: '/help',
  'preferences-cli-tools': '/preferences/cli-tools',
  'preferences-provider-task': '/preferences/resources/provider-task/{internalId}/{taskId}',
  webview: '/webviews/{id}',
  authentication: '/preferences/authentication-providers',
  resources: '/preferences/resources',
  // The sender gives the name in its Base64 form.
  'edit-container-connection': '/preferences/container-connection/edit/{provider}/{name}',
  'deploy-to-kube': '/deploy-to-kube/{id}/{engineId}',
  experimental: '/preferences/experimental',
  'create-provider-connection': '/preferences/resources/provider/{provider}',
  networks: '/networks',
  network: '/networks/{name}/{engineId}/summary',
  'network-create': '/networks/create',
  'extensions-catalog': '/extensions?screen=catalog&searchTerm={searchTerm}',
  'container-connection':
    '/preferences/container-connection/view/{provider}/{name:base64}/{socketPath:base64}/summary',
  'vm-connection': '/preferences/vm-connection/{provider}/{name}/terminal',
  'kubernetes-connection': '/preferences/kubernetes-connection/{provider}/{apiURL:base64}/summary',
  secrets: '/secrets',
  secret: '/secrets/{engineId}/{id}/summary',
  'secrets-create': '/secrets/create',
};

/** The route that shows what a navigation request asks for. */
export function routeForPage({ page, parameters }: NavigationRequest): string {
  // A Map has no inherited names, so a mark finds only what the request itself carries. A request
  // without parameters gives an empty map.
  const values = new Map<string, string>(Object.entries(parameters ?? {}));
  // A function as the replacement puts a value such as `$&` in as it is, where a string would have
  // it read as a pattern of replace. `form` is undefined for a plain `{name}`.
  return ROUTES[page].replace(/\{(\w+)(?::(\w+))?\}/g, (_mark, name: string, form?: string) => {
    // A missing parameter leaves its segment empty: a volume `data` without an engineId gives
    // `/volumes/data//summary`.
    const text = values.get(name) ?? '';
    // The Base64 text is encoded too, as standard Base64 can contain `/`, which would split the
    // segment. A plain `a/b:c` becomes `a%2Fb:c`.
    return encodeSegment(form === 'base64' ? encodeRouteText(text) : text);
  });
}
