/** Where extensions contribute menu entries: the kinds of object whose actions they extend. */
export const MenuContext = {
  DASHBOARD_IMAGE: 'dashboard/image',
  DASHBOARD_CONTAINER: 'dashboard/container',
  DASHBOARD_POD: 'dashboard/pod',
  DASHBOARD_VOLUME: 'dashboard/volume',
  DASHBOARD_COMPOSE: 'dashboard/compose',
  DASHBOARD_CONTAINER_CONNECTION: 'dashboard/container-connection',
  DASHBOARD_SECRET: 'dashboard/secret',
  DASHBOARD_NETWORK: 'dashboard/network',
  DASHBOARD_PROVIDER: 'dashboard/provider',
} as const;

export type MenuContext = (typeof MenuContext)[keyof typeof MenuContext];
