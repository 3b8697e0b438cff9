import { setTimeout as sleep } from 'node:timers/promises';
import type { Disposable, Provider, ProviderConnectionStatus } from '@velkor-desktop/api';
import { isTimeout, pingEngine } from '@velkor-desktop/system/pingEngine';
import { repeat } from '../async/repeat.ts';
import { EngineService } from './EngineService.ts';
import { getLinuxSocketPaths } from './getLinuxSocketPaths.ts';

const PAUSE_BETWEEN_PINGS = 5000;
const SERVICE_START_TIME = 5000;
const PAUSE_WHILE_STARTING = 100;

/** The engine that runs on Linux itself, without a machine: its service, and the connection that leads to it. */
export class NativeEngine {
  #status: ProviderConnectionStatus = 'stopped';
  #registration: Disposable | undefined;
  readonly #service = new EngineService();
  /** Whether the service runs because nobody else's did. */
  #isServiceNeeded = false;
  #hasMissedPing = false;
  #isInstalled = false;

  constructor(
    private readonly provider: Provider,
    private readonly signal: AbortSignal,
  ) {}

  /** Connects to the engine if it runs, which it can do without a program that is found, or that answers. */
  async connect(): Promise<void> {
    if (!this.#registration) this.#register(await findEngine());
  }

  /** Starts the engine's service where nobody has answered. */
  async initDefaultLinux(isInstalled: boolean): Promise<void> {
    this.#isInstalled = isInstalled;
    if (!this.#registration) this.#register(await this.#startService());
    this.#updateProviderStatus();
  }

  /** Ends the service, if it is the application's own. */
  dispose(): void {
    this.#service.dispose();
    this.#registration?.dispose();
    this.#registration = undefined;
  }

  /** Resolves with the socket on which the engine answers, if it does. */
  async #startService(): Promise<string | undefined> {
    if (this.signal.aborted || !this.#isInstalled || !this.#service.start()) return undefined;
    this.#isServiceNeeded = true;
    const deadline = performance.now() + SERVICE_START_TIME;
    while (this.#service.isRunning && !this.signal.aborted && performance.now() < deadline) {
      const socketPath = await findEngine();
      if (socketPath) return socketPath;
      await sleep(PAUSE_WHILE_STARTING);
    }
    if (this.#service.isRunning && !this.signal.aborted) {
      const [socketPath] = getLinuxSocketPaths();
      console.error(
        'Velkor extension:',
        `Could not find the socket at ${socketPath} after ${SERVICE_START_TIME / 1000}s. The command velkor ${EngineService.ARGS.join(' ')} did not work to start the velkor socket.`,
      );
    }
    return undefined;
  }

  #register(socketPath: string | undefined): void {
    if (!socketPath || this.signal.aborted) return;
    this.#status = 'started';
    this.#registration = this.provider.registerContainerProviderConnection({
      name: 'Velkor',
      type: 'velkor',
      status: () => this.#status,
      endpoint: { socketPath },
    });
    void repeat(() => this.#monitorVelkorSocket(socketPath), PAUSE_BETWEEN_PINGS, this.signal);
  }

  async #monitorVelkorSocket(socketPath: string): Promise<void> {
    const isAlive = await this.#isVelkorSocketAlive(socketPath);
    this.#changeStatus(isAlive ? 'started' : 'stopped');
    if (!isAlive && this.#isServiceNeeded && (await this.#startService())) this.#changeStatus('started');
  }

  #changeStatus(status: ProviderConnectionStatus): void {
    if (status === this.#status) return;
    this.#status = status;
    this.#updateProviderStatus();
  }

  #updateProviderStatus(): void {
    if (!this.#isInstalled || this.signal.aborted) return;
    this.provider.updateStatus(this.#status === 'started' ? 'ready' : 'stopped');
  }

  /** An engine that runs may miss one ping: to call it stopped takes its logs and terminals from the user. */
  async #isVelkorSocketAlive(socketPath: string): Promise<boolean> {
    const hadMissedPing = this.#hasMissedPing;
    this.#hasMissedPing = false;
    try {
      return await pingEngine(socketPath, '/_ping');
    } catch (error: unknown) {
      this.#hasMissedPing = isTimeout(error);
      return this.#hasMissedPing && !hadMissedPing && this.#status === 'started';
    }
  }
}

/** The first socket on which an engine answers. */
async function findEngine(): Promise<string | undefined> {
  for (const socketPath of getLinuxSocketPaths()) {
    if (await pingEngine(socketPath, '/_ping').catch(() => false)) return socketPath;
  }
  return undefined;
}
