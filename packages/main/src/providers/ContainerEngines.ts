import type { ContainerProviderRegistry } from '../containers/ContainerProviderRegistry.ts';

/** What container connections need of the engines behind them. */
export type ContainerEngines = Pick<
  ContainerProviderRegistry,
  'registerContainerConnection' | 'isApiAttached' | 'onApiAttached'
>;
