import type { ExtensionContext, Provider } from '@velkor-desktop/api';

/** Follows the engines on other hosts that the engine's program knows. */
export class VelkorRemoteConnections {
  constructor(
    readonly extensionContext: ExtensionContext,
    readonly provider: Provider,
  ) {}

  async start(): Promise<void> {}

  stop(): void {}

  hasConnections(): boolean {
    return false;
  }
}
