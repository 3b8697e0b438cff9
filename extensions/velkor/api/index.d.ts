import type { ProviderContainerConnection, RunOptions, RunResult } from '@velkor-desktop/api';

export interface VelkorRunOptions extends RunOptions {
  /** The command is about machines of the kind that this connection's engine runs in. */
  connection?: ProviderContainerConnection;
}

/** The exports of the extension `velkor-desktop.velkor`. */
export interface VelkorExtensionApi {
  /** Runs the engine's program. Rejects with a `RunError`. */
  exec(args: string[], options?: VelkorRunOptions): Promise<RunResult>;
}
