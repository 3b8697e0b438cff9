/** The pages that a navigation request can open. */
export const NavigationPage = {
  DASHBOARD: 'dashboard',
  CONTAINERS: 'containers',
  CONTAINER_EXPORT: 'container-export',
  CONTAINER: 'container',
  CONTAINER_SUMMARY: 'container-summary',
  EXISTING_IMAGE_CREATE_CONTAINER: 'existing-image-create-container',
  CONTAINER_LOGS: 'container-logs',
  CONTAINER_INSPECT: 'container-inspect',
  CONTAINER_TERMINAL: 'container-terminal',
  CONTAINER_TTY: 'container-tty',
  CONTAINER_KUBE: 'container-kube',
  IMAGES: 'images',
  IMAGE_BUILD: 'image-build',
  IMAGE_RUN: 'image-run',
  IMAGE: 'image',
  MANIFEST: 'manifest',
  ONBOARDING: 'preferences-onboarding',
  VELKOR_PODS: 'pods',
  VELKOR_POD: 'pod',
  VELKOR_POD_SUMMARY: 'pod-summary',
  VOLUMES: 'volumes',
  VOLUME: 'volume',
  CONTRIBUTION: 'contribution',
  TROUBLESHOOTING: 'troubleshooting',
  HELP: 'help',
  CLI_TOOLS: 'preferences-cli-tools',
  PROVIDER_TASK: 'preferences-provider-task',
  WEBVIEW: 'webview',
  AUTHENTICATION: 'authentication',
  RESOURCES: 'resources',
  EDIT_CONTAINER_CONNECTION: 'edit-container-connection',
  DEPLOY_TO_KUBE: 'deploy-to-kube',
  EXPERIMENTAL_FEATURES: 'experimental',
  CREATE_PROVIDER_CONNECTION: 'create-provider-connection',
  NETWORKS: 'networks',
  NETWORK: 'network',
  NETWORK_CREATE: 'network-create',
  EXTENSIONS_CATALOG: 'extensions-catalog',
  CONTAINER_CONNECTION: 'container-connection',
  VM_CONNECTION: 'vm-connection',
  KUBERNETES_CONNECTION: 'kubernetes-connection',
  SECRETS: 'secrets',
  SECRET: 'secret',
  SECRET_CREATE: 'secrets-create',
} as const;

/**
 * The union of the values above, such as `pod-summary`, not of keys such as `VELKOR_POD_SUMMARY`.
 */
export type NavigationPage = (typeof NavigationPage)[keyof typeof NavigationPage];

interface ById {
  id: string;
}

interface ByName {
  name: string;
}

/**
 * Goes with an id or a name, which alone wouldn't tell on which of several engines the object is.
 */
interface ByEngine {
  /** The engine's connection. */
  engineId: string;
}

/**
 * One image id can carry several tags, so the id alone doesn't settle which of them is meant.
 */
interface ByTag {
  /** An image's tag. */
  tag: string;
}

interface ByProvider {
  provider: string;
}

/**
 * Keyed by the page's value, not by its key in `NavigationPage`. A page without an entry, such as
 * `images`, falls to the second branch of `NavigationRequest` and accepts no parameters, so a new
 * page that needs some must be entered here. A key that matches no page has no effect and raises
 * no error. Where every field is optional, as for `image-build`, the `parameters` object must
 * still be given, if only as `{}`.
 */
interface ParametersOfPages {
  'container-export': ById;
  container: ById;
  'container-summary': ById;
  'container-logs': ById;
  'container-inspect': ById;
  'container-terminal': ById;
  'container-tty': ById;
  'container-kube': ById;
  'image-build': { taskId?: string };
  'image-run': ById & ByEngine & ByTag;
  image: ById & ByEngine & ByTag;
  manifest: ById & ByEngine & ByTag;
  'preferences-onboarding': { extensionId: string };
  pod: ByName & ByEngine;
  'pod-summary': ByName & ByEngine;
  volume: ByName & ByEngine;
  contribution: ByName;
  'preferences-provider-task': { internalId: string; taskId: string };
  webview: ById;
  'edit-container-connection': ByProvider & ByName;
  'deploy-to-kube': ById & ByEngine;
  'create-provider-connection': ByProvider;
  network: ByName & ByEngine;
  'extensions-catalog': { searchTerm?: string };
  'container-connection': ByProvider & ByName & { socketPath: string };
  'vm-connection': ByProvider & ByName;
  'kubernetes-connection': ByProvider & { apiURL: string };
  /**
   * By id, where pods, volumes and networks go by name; a secret without a name has only its id to
   * show.
   */
  secret: ByEngine & ById;
}

/** Asks the page to open one of its pages, with the parameters that this one needs. */
export type NavigationRequest<Page extends NavigationPage = NavigationPage> =
  Page extends keyof ParametersOfPages
    ? { page: Page; parameters: ParametersOfPages[Page] }
    : { page: Page; parameters?: undefined };
