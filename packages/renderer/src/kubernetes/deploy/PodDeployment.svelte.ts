import type { V1Pod } from '@kubernetes/client-node';
import type { HarvikRoute } from '@velkor-desktop/core-api/kubernetes-resources';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { loadAll } from 'js-yaml';
import { trackUsage } from '../../telemetry/trackUsage.ts';
import { ClusterTarget } from './ClusterTarget.svelte.ts';
import { findFailure } from './findFailure.ts';
import { IngressWarning } from './IngressWarning.ts';
import { listHostPorts } from './listHostPorts.ts';
import { planDeployment } from './planDeployment.ts';

export interface DeployedResource {
  /** The id of a container or pod, or the name of a compose project. */
  resourceId: string;
  engineId: string;
  type: 'container' | 'compose';
}

const POLL_INTERVAL = 2000;

/** Makes a pod of the current context out of what an engine has, and follows it. */
export class PodDeployment {
  readonly target = new ClusterTarget();
  podName = $state('');
  useServices = $state(true);
  useRestricted = $state(false);
  createIngress = $state(false);
  useRoutes = $state(true);
  ingressPort = $state<number>();

  isDeploying = $state(false);
  isFinished = $state(false);
  error = $state('');
  warning = $state('');
  createdPod = $state.raw<V1Pod>();
  createdRoutes = $state.raw<readonly HarvikRoute[]>([]);

  #generated = $state.raw<V1Pod>();
  #poll: ReturnType<typeof setTimeout> | undefined;
  /** Counts the attempts. Only the last one is followed, and none once the page is left. */
  #attempt = 0;
  /** The reasons for which the last one has failed. */
  readonly #failures = new Set<string>();

  /** The pod as the engine describes it, under the name that the user gives it. */
  readonly manifest = $derived.by((): V1Pod | undefined => {
    const pod = this.#generated;
    const labels = pod?.metadata?.labels && { ...pod.metadata.labels, app: this.podName };
    return pod && { ...pod, metadata: { ...pod.metadata, name: this.podName, ...(labels && { labels }) } };
  });
  /** Routes do the same on clusters that have them. */
  readonly offersIngress = $derived(this.useServices && this.target.routesGroup === undefined);
  readonly hostPorts = $derived(listHostPorts(this.#generated?.spec));

  async prepare(resource: DeployedResource): Promise<void> {
    try {
      await Promise.all([this.#generate(resource), this.target.load()]);
    } catch (error: unknown) {
      this.error = messageOf(error);
    }
  }

  async deploy(): Promise<void> {
    const { manifest, target } = this;
    const { contextName = '', namespace } = target;
    if (!manifest || !this.podName) return;
    this.dispose();
    const attempt = this.#attempt;
    this.isDeploying = true;
    this.isFinished = false;
    this.error = '';
    this.warning = '';
    this.createdPod = undefined;
    this.createdRoutes = [];
    this.#failures.clear();
    try {
      const plan = planDeployment($state.snapshot(manifest) as V1Pod, {
        useServices: this.useServices,
        useRestricted: this.useRestricted,
        routesGroup: this.useRoutes ? target.routesGroup : undefined,
        createIngress: this.offersIngress && this.createIngress,
        ingressPort: this.ingressPort,
      });
      if ((await window.kubernetesGetCurrentContextName()) !== target.contextName) await this.#refuse();
      // From now on all goes there, whatever becomes the current context meanwhile.
      this.createdPod = await window.kubernetesCreatePod(contextName, namespace, plan.pod);
      for (const service of plan.services) {
        await window.kubernetesCreateService(contextName, namespace, service);
      }
      for (const route of plan.routes) {
        const created = await window.harvikCreateRoute(contextName, namespace, route);
        this.createdRoutes = [...this.createdRoutes, created];
      }
      for (const ingress of plan.ingresses) {
        await window.kubernetesCreateIngress(contextName, namespace, ingress);
      }
      this.#track();
      this.#pollLater(attempt);
    } catch (error: unknown) {
      if (error instanceof IngressWarning) {
        this.warning = error.message;
        this.isDeploying = false;
      } else {
        // What a cluster answers names its objects and users.
        this.#fail(messageOf(error), error instanceof Error ? error.name : 'Error');
      }
    }
  }

  /** Follows the pod no longer. */
  dispose(): void {
    this.#attempt++;
    clearTimeout(this.#poll);
  }

  async #generate({ resourceId, engineId, type }: DeployedResource): Promise<void> {
    const ids = type === 'compose' ? await listComposeIds(resourceId, engineId) : [resourceId];
    const objects = loadAll(await window.generateVelkorKube(engineId, ids)) as (V1Pod | undefined)[];
    const pod = objects.find(object => object?.kind === 'Pod');
    if (!pod) throw new Error('The engine has not described a pod.');
    for (const container of pod.spec?.containers ?? []) container.imagePullPolicy = 'IfNotPresent';
    this.podName = pod.metadata?.name ?? '';
    this.#generated = pod;
  }

  /** Nothing goes to another cluster than the one on the screen. */
  async #refuse(): Promise<never> {
    const describe = () => (this.target.contextName ? `"${this.target.contextName}"` : 'none');
    const former = describe();
    await this.target.load();
    throw new Error(
      `The current context has changed from ${former} to ${describe()}. Choose the namespace, and deploy again.`,
    );
  }

  #pollLater(attempt: number): void {
    if (attempt === this.#attempt) this.#poll = setTimeout(() => this.#update(attempt), POLL_INTERVAL);
  }

  async #update(attempt: number): Promise<void> {
    const { name, namespace } = this.createdPod?.metadata ?? {};
    if (!name || !namespace) return;
    try {
      const pod = await window.kubernetesReadNamespacedPod(name, namespace, this.target.contextName);
      if (attempt !== this.#attempt) return;
      this.createdPod = pod;
      this.#judge(pod);
    } catch (error: unknown) {
      if (attempt !== this.#attempt) return;
      console.error(`Error updating pod ${name}`, error);
      this.error = messageOf(error);
    }
    this.#pollLater(attempt);
  }

  /** What fails may get better, and what runs may fail. */
  #judge(pod: V1Pod): void {
    const { phase = '' } = pod.status ?? {};
    const failure = findFailure(pod);
    // Also the pod of a container that ends again and again is called running.
    const isRunning = ['Running', 'Succeeded'].includes(phase);
    if (failure && !isRunning) {
      this.#fail(failure.message, failure.reason);
      return;
    }
    this.error = failure?.message ?? '';
    if (!isRunning || this.isFinished) return;
    this.isDeploying = true;
    this.isFinished = true;
    const { useServices, useRoutes } = this;
    trackUsage('deployToKube.running', { useServices, useRoutes });
  }

  #fail(message: string, errorMessage: string): void {
    this.error = message;
    this.isDeploying = false;
    this.isFinished = false;
    if (!this.#failures.has(errorMessage)) this.#track(errorMessage);
    this.#failures.add(errorMessage);
  }

  #track(errorMessage?: string): void {
    const { useServices, useRoutes, createIngress } = this;
    trackUsage('deployToKube', {
      ...{ useServices, useRoutes, createIngress },
      ...(this.target.routesGroup && { isHarvik: true }),
      ...(errorMessage !== undefined && { errorMessage }),
    });
  }
}

async function listComposeIds(project: string, engineId: string): Promise<string[]> {
  const containers = await window.listSimpleContainersByLabel('com.docker.compose.project', project);
  return containers.filter(container => container.engineId === engineId).map(({ Id }) => Id);
}
