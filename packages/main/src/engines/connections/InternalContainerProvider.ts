import type { ContainerProviderConnection, ProviderConnectionStatus } from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { followLink } from '@velkor-desktop/system/connectToEngine';
import { EngineClient } from '../client/EngineClient.ts';
import { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';
import type { EngineEvents } from './EngineEvents.ts';

const WATCH_INTERVAL = 2000;
const RETRY_DELAY_EVENTS = 5000;

interface InternalContainerProviderOptions {
  /** The provider's id, a dot and the connection's name. */
  id: string;
  /** The provider's name. */
  name: string;
  connection: ContainerProviderConnection;
  events: EngineEvents;
  /** The client has come or gone. */
  onDidChange(): void;
  onDidAttach(): void;
}

/** A registered connection to an engine. It has a client while the engine runs. */
export class InternalContainerProvider {
  readonly id: string;
  readonly name: string;
  readonly connection: ContainerProviderConnection;
  readonly #options: InternalContainerProviderOptions;
  #watch: NodeJS.Timeout | undefined;
  #api: EngineClient | undefined;
  #events = Disposable.noop;
  #retry: NodeJS.Timeout | undefined;
  #lastStatus: ProviderConnectionStatus | undefined;

  constructor(options: InternalContainerProviderOptions) {
    this.#options = options;
    this.id = options.id;
    this.name = options.name;
    this.connection = options.connection;
  }

  /** Connects as soon as the engine runs, and follows its comings and goings. */
  start(): void {
    this.#checkStatus();
    this.#watch = setInterval(() => this.#checkStatus(), WATCH_INTERVAL);
  }

  /** Then it is connected, or about to be. */
  get isStarted(): boolean {
    return this.#readStatus() === 'started';
  }

  get api(): EngineClient | undefined {
    return this.#api;
  }

  /** The same client where the engine is a Velkor engine. */
  get libvelkorApi(): LibvelkorApiExtension | undefined {
    return this.#api instanceof LibvelkorApiExtension ? this.#api : undefined;
  }

  /** Connects anew, unless there is nothing to connect to. */
  setupConnectionAPI(): void {
    const status = this.#readStatus();
    if (status === 'stopped') {
      console.log('Aborting reconnect due to error as connection is now stopped');
      return;
    }
    if (status === undefined) {
      console.log(
        'Aborting reconnect due to error as connection has been removed (probably machine has been removed)',
      );
      return;
    }
    this.#disconnect();
    const { socketPath } = this.connection.endpoint;
    const client =
      this.connection.type === 'velkor'
        ? new LibvelkorApiExtension(socketPath)
        : new EngineClient(followLink(socketPath));
    this.#api = client;
    this.#events = this.#options.events.handleEvents(client, error => this.#onEventsLost(error));
    this.#options.onDidChange();
    this.#options.onDidAttach();
  }

  /** The provider says what has become of the connection. */
  updateStatus(status: ProviderConnectionStatus): void {
    if (status === 'stopped') this.#onStopped();
    this.#lastStatus = status;
  }

  dispose(): void {
    clearInterval(this.#watch);
    this.#disconnect();
  }

  #checkStatus(): void {
    const status = this.#readStatus();
    // After a lost event stream the connection has its own time to come back.
    if (status === 'started' && !this.#api && !this.#retry) this.setupConnectionAPI();
    else if (status === 'stopped' && this.#lastStatus && this.#lastStatus !== status) this.#onStopped();
    this.#lastStatus = status;
  }

  #onStopped(): void {
    this.#disconnect();
    this.#options.onDidChange();
  }

  #onEventsLost(error: unknown): void {
    const { notify } = this.#options.events;
    if (notify) console.warn('Error when handling events', error, 'Will reconnect in 5s');
    this.#disconnect();
    this.#retry = setTimeout(() => {
      this.#retry = undefined;
      this.setupConnectionAPI();
    }, RETRY_DELAY_EVENTS);
  }

  #disconnect(): void {
    clearTimeout(this.#retry);
    this.#retry = undefined;
    this.#events.dispose();
    this.#api = undefined;
  }

  /** An extension answers this, and may fail to. */
  #readStatus(): ProviderConnectionStatus | undefined {
    try {
      return this.connection.status();
    } catch (error: unknown) {
      if (this.#lastStatus !== 'unknown') console.error(`Error in the status of ${this.id}`, error);
      return 'unknown';
    }
  }
}
