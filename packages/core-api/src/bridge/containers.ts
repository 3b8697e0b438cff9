import type * as Dockerode from 'dockerode';
import type { ContainerCreateOptions, CreatedContainer } from '../container-create-options.ts';
import type {
  ContainerInfo,
  ContainerInspectInfo,
  ContainerStatsInfo,
  EngineContainerInfo,
  SimpleContainerInfo,
} from '../container-info.ts';
import type {
  ContainerConnectionRef,
  EngineListKind,
  EngineObjectRef,
  SilentEngine,
} from '../engine-info.ts';
import type { VelkorContainerSpec } from '../velkor-container-spec.ts';
import { area } from './area.ts';
import { request, stream } from './operation.ts';
import { type TextStreamCallback, textStream } from './textStream.ts';

type Container = [engineId: string, containerId: string];
type LabelledContainers = [engineId: string, label: string, value: string];

export interface ContainerLogsOptions {
  engineId: string;
  containerId: string;
  callback: TextStreamCallback;
  /** Cancelling this token ends the stream. */
  cancellableTokenId?: number;
  /** Puts its time before each line. */
  timestamps?: boolean;
  /** How many of the lines written so far are wanted; all when not given. */
  tail?: number;
  /** The time of a line: those up to it aren't wanted. */
  since?: string;
}

/** Resolves with the caller id, which the functions that write to the terminal take. */
const terminal = () =>
  stream<number>()(
    (
      engineId: string,
      containerId: string,
      onData: (data: string) => void,
      onError: (error: string) => void,
      onEnd: () => void,
    ) => ({
      listener: { onData, onError, onEnd },
      request: callerId => [engineId, containerId, callerId],
    }),
    { confirmed: true },
  );

export const containers = area('container-provider-registry', {
  listContainers: request<[], ContainerInfo[]>(),
  listSimpleContainersByLabel: request<[label: string, value: string], SimpleContainerInfo[]>(),
  listContainersFromEngine: request<[connection: ContainerConnectionRef], EngineContainerInfo[]>(),

  startContainer: request<Container, void>(),
  stopContainer: request<Container, void>(),
  restartContainer: request<Container, void>(),
  unpauseContainer: request<Container, void>(),
  deleteContainer: request<Container, void>(),
  startContainersByLabel: request<LabelledContainers, void>(),
  stopContainersByLabel: request<LabelledContainers, void>(),
  restartContainersByLabel: request<LabelledContainers, void>(),
  deleteContainersByLabel: request<LabelledContainers, void>(),
  pruneContainers: request<[engineId: string], Dockerode.PruneContainersInfo>(),

  createAndStartContainer: request<
    [engineId: string, options: ContainerCreateOptions, removesUnstarted?: boolean],
    CreatedContainer
  >(),
  /** Whether the engine would make an empty folder of a path of this computer, as nothing is there. */
  createsHostPath: request<[engineId: string, path: string], boolean>(),
  replicateVelkorContainer: request<
    [source: EngineObjectRef, target: { engineId: string }, overrides: VelkorContainerSpec],
    { Id: string }
  >(),
  exportContainer: request<[engineId: string, options: { id: string; outputTarget: string }], void>(),
  importContainer: request<
    [options: { provider: ContainerConnectionRef; archivePath: string; imageTag: string }],
    void
  >(),

  getContainerInspect: request<Container, ContainerInspectInfo>(),
  getContainerStats: stream<number>()(
    (
      engineId: string,
      containerId: string,
      callback: (stats: ContainerStatsInfo) => void,
      onEnd: () => void,
    ) => ({
      listener: { onData: callback, onEnd },
      request: callerId => [engineId, containerId, callerId],
    }),
  ),
  /** Nothing of a container that runs, or never did. */
  readTerminalEnd: request<Container, { output: string; exitCode: number } | undefined>(),
  /** Takes the number that `getContainerStats` was answered with. */
  stopContainerStats: request<[statsId: number], void>(),
  /** The newest lines of the log, each after its time: as many as a terminal keeps. */
  readPastContainerLog: request<Container, string>(),
  logsContainer: stream<void>()(
    ({ callback, ...options }: ContainerLogsOptions) => ({
      listener: { onData: callback },
      request: onDataId => [{ ...options, onDataId }],
    }),
    { ...textStream, confirmed: true },
  ),

  shellInContainer: terminal(),
  shellInContainerSend: request<[callerId: number, data: string], void>(),
  shellInContainerResize: request<[callerId: number, width: number, height: number], void>(),
  /** The page no longer shows the shell, which goes on: opened again in the same container, it is there with its screen. */
  shellInContainerDetach: request<[callerId: number], void>(),
  attachContainer: terminal(),
  attachContainerSend: request<[callerId: number, data: string], void>(),
  /** The page no longer shows the terminal of the container's own process. */
  attachContainerDetach: request<[callerId: number], void>(),

  /** Resolves with the engine's answer. */
  pingContainerEngine: request<[connection: ContainerConnectionRef], string>(),
  /** The engines of which the last list has nothing, or nothing new, since they didn't answer. */
  findSilentEngines: request<[kind: EngineListKind], SilentEngine[]>(),
  reconnectContainerProviders: request<[], void>(),
});
