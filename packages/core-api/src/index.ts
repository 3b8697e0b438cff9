import { type KubernetesResourceName, kubernetesResourceNames } from './kubernetes-resources.ts';

export { MenuContext } from './menu-context.ts';
export { NavigationPage, type NavigationRequest } from './navigation-page.ts';

/*
 * The keys of the settings that several parts of the application read: the section, a dot and the property.
 */

export const PreferredRegistriesSettings = {
  SectionName: 'registries',
  Preferred: 'preferred',
} as const;

export const LibvelkorApiSettings = {
  SectionName: 'libvelkorApi',
  ForImageList: 'forImageList',
} as const;

export const ExperimentalTasksSettings = {
  SectionName: 'tasks',
  StatusBar: 'StatusBar',
  Toast: 'Toast',
} as const;

export const ExtensionLoaderSettings = {
  SectionName: 'extensions',
  MaxActivationTime: 'maxActivationTime',
  Disabled: 'disabled',
  DevelopmentMode: 'developmentMode',
  AutoUpdateDisabled: 'autoUpdateDisabled',
} as const;

export const ExtensionDevelopmentFolderInfoSettings = {
  SectionName: 'extensions',
  DevelopmentExtensionsFolders: 'developmentExtensionsFolders',
} as const;

export const ContainerRegistrySettings = {
  SectionName: 'container-registry',
  ProviderTimeout: 'providerTimeout',
} as const;

export const DockerCompatibilitySettings = {
  SectionName: 'dockerCompatibility',
  Enabled: 'enabled',
} as const;

export const ENHANCED_DASHBOARD_CONFIGURATION_KEY = 'dashboard.enhancedDashboard';
export const SYSTEM_OVERVIEW_EXPANDED = 'systemOverview.expanded';

export const PROXY_CONFIG_KEYS = {
  ENABLED: 'proxy.enabled',
  HTTP: 'proxy.http',
  HTTPS: 'proxy.https',
  NO_PROXY: 'proxy.no',
} as const;

/** The values of `proxy.enabled`. */
export const ProxyState = {
  PROXY_SYSTEM: 0,
  PROXY_MANUAL: 1,
  PROXY_DISABLED: 2,
} as const;
export type ProxyState = (typeof ProxyState)[keyof typeof ProxyState];

/** The seconds that an extension has to start when `extensions.maxActivationTime` isn't set. */
export const DEFAULT_TIMEOUT = 20;

/*
 * The values of records that cross the bridge.
 */

/** What an item of the help menu does. */
export const ActionKind = {
  LINK: 0,
  COMMAND: 1,
} as const;
export type ActionKind = (typeof ActionKind)[keyof typeof ActionKind];

export const TASK_STATUSES = ['in-progress', 'success', 'failure', 'canceled'] as const;

export const STATUS_BAR_UPDATED_EVENT_NAME = 'status-bar-updated';

export const InputBoxValidationSeverity = {
  Info: 1,
  Warning: 2,
  Error: 3,
} as const;
export type InputBoxValidationSeverity =
  (typeof InputBoxValidationSeverity)[keyof typeof InputBoxValidationSeverity];

export const QuickPickItemKind = {
  Separator: -1,
  Default: 0,
} as const;
export type QuickPickItemKind = (typeof QuickPickItemKind)[keyof typeof QuickPickItemKind];

export const HEALTH_MONITOR_STATUS = {
  HEALTHY: 'healthy',
  STABLE: 'stable',
  PROGRESSING: 'progressing',
  CRITICAL: 'critical',
} as const;
export type HealthMonitorStatus = (typeof HEALTH_MONITOR_STATUS)[keyof typeof HEALTH_MONITOR_STATUS];

/** The higher, the more it needs attention. */
export const HEALTH_MONITOR_STATUS_PRIORITY: Readonly<Record<HealthMonitorStatus, number>> = {
  healthy: 0,
  stable: 1,
  progressing: 2,
  critical: 3,
};

/** Whether an extension can be replaced by a newer version without asking. */
export function isAutoUpdatable(extension: { removable?: boolean; bundled?: boolean }): boolean {
  return Boolean(extension.removable || extension.bundled);
}

/*
 * Kubernetes
 */

/** The workloads to which a port can be forwarded. */
export const WorkloadKind = {
  POD: 'pod',
  DEPLOYMENT: 'deployment',
  SERVICE: 'service',
} as const;
export type WorkloadKind = (typeof WorkloadKind)[keyof typeof WorkloadKind];

export const NO_CURRENT_CONTEXT_ERROR = 'no current context';

/** The resources that are watched only while somebody looks at them. */
export const secondaryResources: readonly KubernetesResourceName[] = kubernetesResourceNames.filter(
  name => name !== 'pods' && name !== 'deployments',
);
