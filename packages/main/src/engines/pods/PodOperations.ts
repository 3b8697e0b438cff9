/*
 * Lists, creates and controls pods through the libvelkor clients of the connected engines. A
 * listing goes through the shared gathering of engine lists and marks each pod with the engine it
 * came from; that mark is what callers later pass back as the engine id. The actions that answer
 * with an engine report share one private runner, which finds the client by that id and tracks the
 * operation under its name.
 */
import type { EngineReport } from '@velkor-desktop/core-api/engine-info';
import type { PodCreateOptions, PodInfo, PodInspectInfo } from '@velkor-desktop/core-api/pod-info';
import type { UsageTracker } from '../../host/UsageTracker.ts';
import type { LibvelkorApiExtension } from '../client/LibvelkorApiExtension.ts';
import { unlessGone } from '../client/unlessGone.ts';
import type { Patience } from '../connections/EngineAnswers.ts';
import type { AttachedProvider, EngineConnections } from '../connections/EngineConnections.ts';
import type { EngineLists } from '../connections/EngineLists.ts';
import { originOf } from '../connections/originOf.ts';
import { trackOperation } from '../trackOperation.ts';

/** What can be done with pods, which only Velkor engines have. */
export class PodOperations {
  constructor(
    private readonly connections: EngineConnections,
    private readonly lists: EngineLists,
    private readonly telemetry: UsageTracker,
  ) {}

  listPods(patience?: Patience): Promise<PodInfo[]> {
    const list = async (provider: AttachedProvider): Promise<PodInfo[]> => {
      // A provider without a libvelkor client adds an empty list instead of an error, so Docker
      // engines can be asked along with the others.
      const pods = (await provider.libvelkorApi?.listPods()) ?? [];
      // The origin and the kind are spread last, so they win over fields of the same name in the
      // engine's answer.
      return pods.map(pod => ({ ...pod, ...originOf(provider), kind: 'velkor' as const }));
    };
    return this.lists.gather('listPods', list, patience);
  }

  async podExist(kind: string, name: string, engineId: string): Promise<boolean> {
    // One name can exist on two engines, so kind, name and engine must all match. The caller asks
    // only once, hence 'limited' rather than the default patience.
    return (await this.listPods('limited')).some(
      pod => pod.kind === kind && pod.Name === name && pod.engineId === engineId,
    );
  }

  createPod({ provider, ...options }: PodCreateOptions): Promise<{ Id: string; engineId: string }> {
    return trackOperation(this.telemetry, 'createPod', async () => {
      // The provider is taken out of the options, so it picks the engine here and isn't sent along
      // with the request.
      const { id, libvelkorApi } = provider
        ? this.connections.getMatchingContainerProvider(provider)
        : this.connections.getFirstRunningVelkorContainerProvider();
      // A provider that the caller names can be one without a libvelkor client.
      if (!libvelkorApi) throw new Error('No velkor provider with a running engine');
      const { Id } = await libvelkorApi.createPod(options);
      return { Id, engineId: id };
    });
  }

  startPod(engineId: string, podId: string): Promise<EngineReport> {
    return this.#run('startPod', engineId, client => client.startPod(podId));
  }

  stopPod(engineId: string, podId: string): Promise<EngineReport> {
    return this.#run('stopPod', engineId, client => client.stopPod(podId));
  }

  restartPod(engineId: string, podId: string): Promise<EngineReport> {
    return this.#run('restartPod', engineId, client => client.restartPod(podId));
  }

  unpausePod(engineId: string, podId: string): Promise<EngineReport> {
    return this.#run('unpausePod', engineId, client => client.unpausePod(podId));
  }

  /** Running or not. Its containers first end in their own time, since a database then writes its last entries. */
  removePod(engineId: string, podId: string): Promise<EngineReport> {
    return this.#run('removePod', engineId, async client => {
      // A stop that fails is only logged, so that the removal goes ahead in any case.
      await unlessGone(client.stopPod(podId)).catch((reason: unknown) =>
        console.warn(`Pod ${podId} does not stop before it is removed`, reason),
      );
      // Forced, because containers may still run if the stop has failed.
      return client.removePod(podId, { force: true });
    });
  }

  prunePods(engineId: string): Promise<EngineReport> {
    return this.#run('prunePods', engineId, client => client.prunePods());
  }

  getPodInspect(engineId: string, podId: string): Promise<PodInspectInfo> {
    return trackOperation(this.telemetry, 'podInspect', async () => {
      const provider = this.connections.getMatchingProvider(engineId, 'container');
      if (!provider.libvelkorApi) throw new Error('no running provider for the matching container');
      return { ...(await provider.libvelkorApi.getPodInspect(podId)), ...originOf(provider) };
    });
  }

  #run(
    name: string,
    engineId: string,
    operation: (client: LibvelkorApiExtension) => Promise<EngineReport>,
  ): Promise<EngineReport> {
    // The client is looked up inside the async callback, so a lookup that throws rejects the
    // tracked operation instead of throwing at the caller.
    return trackOperation(this.telemetry, name, async () =>
      operation(this.connections.getMatchingVelkorEngineLibVelkor(engineId)),
    );
  }
}
