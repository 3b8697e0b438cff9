import type { EngineConnections } from '../engines/connections/EngineConnections.ts';

/** What container connections need of the engines behind them. */
export type ContainerEngines = Pick<
  EngineConnections,
  'registerContainerConnection' | 'isApiAttached' | 'onApiAttached'
>;
