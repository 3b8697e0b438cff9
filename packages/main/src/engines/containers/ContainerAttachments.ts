import type { Duplex } from 'node:stream';
import type { TextReceiver } from '../../async/BatchedText.ts';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import { ContainerTerminal } from './ContainerTerminal.ts';

/** Leads the terminals of containers' own processes to the viewers, also what was printed before they came. */
export class ContainerAttachments {
  /** The terminals of the last processes that the application has started in containers, by the containers' ids. */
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
    if (terminal) this.#terminals.set(id, terminal);
  }

  /** Says why a process has ended, which nobody may have been there to see. Nothing of one that runs. */
  async readTerminalEnd(
    engineId: string,
    id: string,
  ): Promise<{ output: string; exitCode: number } | undefined> {
    const terminal = this.#terminals.get(id);
    if (!terminal) return undefined;
    const { State } = await this.connections.getMatchingContainer(engineId, id).inspect();
    return State.Running ? undefined : { output: terminal.lastOutput, exitCode: State.ExitCode };
  }

  /** The container is no more. */
  forget(id: string): void {
    this.#terminals.delete(id);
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
    const last = this.#terminals.get(id);
    const kept = last?.stream.destroyed ? undefined : last;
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
