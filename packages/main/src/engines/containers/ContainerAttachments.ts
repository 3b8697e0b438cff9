import type { Duplex } from 'node:stream';
import type { TextReceiver } from '../../async/BatchedText.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import { ContainerTerminal } from './ContainerTerminal.ts';

/** Leads the terminals of containers' own processes to the viewers, also what was printed before they came. */
export class ContainerAttachments {
  /** The terminals of the containers that the application has started, by the containers' ids. */
  readonly #terminals = new Map<string, ContainerTerminal>();

  constructor(
    private readonly connections: EngineConnections,
    private readonly telemetry: UsageTracker,
  ) {}

  /** Keeps the output of a container that has a terminal, so that a later viewer sees how it began. */
  async attachToContainer(
    engineId: string,
    id: string,
    { Tty, OpenStdin }: { Tty?: boolean; OpenStdin?: boolean } = {},
  ): Promise<void> {
    if (Tty === undefined || OpenStdin === undefined) {
      ({ Tty, OpenStdin } = (await this.connections.getMatchingContainer(engineId, id).inspect()).Config);
    }
    if (!Tty || !OpenStdin) return;
    const terminal = await this.#open(engineId, id);
    if (!terminal) return;
    if (this.#terminals.has(id)) {
      // It was started twice. The first one has what was printed meanwhile.
      terminal.stream.destroy();
      return;
    }
    this.#terminals.set(id, terminal);
    terminal.stream.on('close', () => {
      if (this.#terminals.get(id) === terminal) this.#terminals.delete(id);
    });
  }

  /** Answers with the function that writes to the container's process. The signal tells that the viewer has gone. */
  async attachContainer(
    engineId: string,
    id: string,
    onData: TextReceiver['onData'],
    onError: (error: string) => void,
    onEnd: () => void,
    signal?: AbortSignal,
  ): Promise<(data: string) => void> {
    this.telemetry.track('attachContainer');
    const kept = this.#terminals.get(id);
    const terminal = kept ?? (await this.#open(engineId, id));
    if (!terminal) {
      onEnd();
      return () => {};
    }
    const hide = terminal.show({ onData, onError, onEnd });
    signal?.addEventListener('abort', () => {
      hide();
      if (!kept) terminal.stream.destroy();
    });
    return data => void terminal.stream.write(data);
  }

  async #open(engineId: string, id: string): Promise<ContainerTerminal | undefined> {
    const provider = this.connections.getMatchingProvider(engineId);
    try {
      return new ContainerTerminal(await attach(provider, id));
    } catch (error: unknown) {
      console.error('error in attach', error);
      return undefined;
    }
  }
}

function attach({ api, libvelkorApi }: AttachedProvider, id: string): Promise<Duplex> {
  return libvelkorApi ? libvelkorApi.velkorAttach(id) : api.attach(id);
}
