/*
 * Maps each request of the page about clusters to the part of the client that does the work.
 * Simple requests are answered with a return value. Logs, followed resources and terminals open a
 * stream under the caller's id, and send messages until the page's signal or a cancelled token
 * ends them. What depends on a monitor has an empty answer for when there is none.
 */
import type { HandlersOf } from '@velkor-desktop/core-api/bridge/area';
import { kubernetes } from '@velkor-desktop/core-api/bridge/kubernetes';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { PageStreams } from '../ipc/PageStreams.ts';
import { unite } from '../ipc/unite.ts';
import type { CancellationTokenRegistry } from '../tasks/CancellationTokenRegistry.ts';
import { createAbortControllerOnCancellationToken } from '../tasks/createAbortControllerOnCancellationToken.ts';
import type { TerminalView } from '../terminals/KeptTerminal.ts';
import { PageTerminals } from '../terminals/PageTerminals.ts';
import type { KubernetesClient } from './KubernetesClient.ts';
import { describeClusters, describeContexts } from './kubeconfig/describeContexts.ts';

/**
 * Each group below is checked against a part of this with `satisfies`: its parameters get their
 * types from here, and a name that the bridge doesn't know fails to compile.
 */
type Handlers = HandlersOf<typeof kubernetes>;

/** What is answered while no monitor runs. */
const NO_INFORMATION = { healthCheckers: [], permissionCheckers: [], informers: [] };
/**
 * One object serves all such answers, so nothing may write to it.
 */
const NO_STATE = { reachable: false, resources: { pods: 0, deployments: 0 } };

/** Answers the page's requests about clusters. */
export function handleKubernetesRequests(
  requests: PageRequests,
  client: KubernetesClient,
  cancellationTokenRegistry: CancellationTokenRegistry,
  streams: PageStreams,
): void {
  // Taken from the client once, so it has to keep these objects. What may be absent or replaced is
  // read anew at each request: `monitoring.monitor`, `client.contextsStates` and
  // `current.kubeconfig`.
  const { current, monitoring, resources, logs, shells, restarts, portForwardService } = client;
  const terminals = new PageTerminals<TerminalView>(view => view.hide());
  // Aborts as soon as either the page's stream ends or the token is cancelled. When no controller
  // comes back for the token, the page's signal decides alone.
  const endOf = (pageSignal: AbortSignal, tokenId: number | undefined): AbortSignal => {
    const token = createAbortControllerOnCancellationToken(cancellationTokenRegistry, tokenId);
    return token ? AbortSignal.any([pageSignal, token.signal]) : pageSignal;
  };

  const contexts = {
    // A new array, so changing the answer leaves the kubeconfig as it is.
    getContexts: () => [...current.kubeconfig.contexts],
    getDetailedContexts: () => describeContexts(current.kubeconfig),
    getCurrentContextName: () => current.name,
    // The list is read after the deletion, because `current` takes a changed kubeconfig as a new
    // object and an earlier one would still name the context.
    deleteContext: async name => {
      await client.deleteContext(name);
      return [...current.kubeconfig.contexts];
    },
    getClusters: () => describeClusters(current.kubeconfig),
    // Only names go to the page, since a user's entry can also hold a token.
    getUsers: () => current.kubeconfig.users.map(({ name }) => ({ name })),
    getCurrentNamespace: () => current.namespace,
  } satisfies Partial<Handlers>;

  const states = {
    // Without a monitor this does nothing and doesn't fail.
    refreshContextState: name => monitoring.monitor?.refreshContextState(name),
    getContextsPermissions: () => monitoring.monitor?.getContextsPermissions() ?? [],
    getResources: (names, resource) => monitoring.monitor?.getResources(names, resource) ?? [],
    getResourcesCount: () => monitoring.monitor?.getResourcesCount() ?? [],
    getActiveResourcesCount: () => monitoring.monitor?.getActiveResourcesCount() ?? [],
    // Changes arrive as `onData` messages for this caller. Without a monitor the stream is opened,
    // but nothing is sent and the request is answered at once.
    followResources: async (scope, resource, callerId, tokenId) => {
      const { send, signal } = streams.open(kubernetes, 'kubernetesFollowResources', callerId);
      await monitoring.monitor?.followResources(
        scope,
        resource,
        changes => send('onData', changes),
        endOf(signal, tokenId),
      );
    },
    getTroubleshootingInformation: async () =>
      (await monitoring.monitor?.getTroubleshootingInformation()) ?? NO_INFORMATION,

    // These two fall back to a value of the same shape, so the page needs no case for missing
    // states.
    getContextsGeneralState: () => client.contextsStates?.getContextsGeneralState() ?? new Map(),
    getCurrentContextGeneralState: () => client.contextsStates?.getCurrentContextGeneralState() ?? NO_STATE,
    registerGetCurrentContextResources: resource =>
      client.contextsStates?.registerGetCurrentContextResources(resource) ?? [],
    unregisterGetCurrentContextResources: resource =>
      client.contextsStates?.unregisterGetCurrentContextResources(resource) ?? [],
  } satisfies Partial<Handlers>;

  const objects = {
    // Only a pod brings along the context in which it was shown. For the others `read` gets no
    // context name.
    readNamespacedPod: (name, namespace, contextName) => resources.read('pods', name, namespace, contextName),
    readNamespacedDeployment: (name, namespace) => resources.read('deployments', name, namespace),
    readNamespacedPersistentVolumeClaim: (name, namespace) =>
      resources.read('persistentvolumeclaims', name, namespace),
    // Nodes belong to the cluster as a whole, so there is no namespace.
    readNode: name => resources.read('nodes', name),
    readNamespacedIngress: (name, namespace) => resources.read('ingresses', name, namespace),
    readNamespacedRoute: (name, namespace) => resources.read('routes', name, namespace),
    readNamespacedService: (name, namespace) => resources.read('services', name, namespace),
    readNamespacedConfigMap: (name, namespace) => resources.read('configmaps', name, namespace),
    readNamespacedSecret: (name, namespace) => resources.read('secrets', name, namespace),
    readNamespacedCronJob: (name, namespace) => resources.read('cronjobs', name, namespace),
    readNamespacedJob: (name, namespace) => resources.read('jobs', name, namespace),

    // The arguments go on as they come, behind the kind. Their order in `create` and `delete`
    // therefore has to stay that of the bridge.
    createPod: (...args) => resources.create('pods', ...args),
    createService: (...args) => resources.create('services', ...args),
    createIngress: (...args) => resources.create('ingresses', ...args),
    harvikCreateRoute: (...args) => resources.create('routes', ...args),

    deletePod: (...shown) => resources.delete('pods', ...shown),
    deleteDeployment: (...shown) => resources.delete('deployments', ...shown),
    deleteConfigMap: (...shown) => resources.delete('configmaps', ...shown),
    deleteSecret: (...shown) => resources.delete('secrets', ...shown),
    deleteCronJob: (...shown) => resources.delete('cronjobs', ...shown),
    deleteJob: (...shown) => resources.delete('jobs', ...shown),
    deletePersistentVolumeClaim: (...shown) => resources.delete('persistentvolumeclaims', ...shown),
    deleteIngress: (...shown) => resources.delete('ingresses', ...shown),
    deleteRoute: (...shown) => resources.delete('routes', ...shown),
    deleteService: (...shown) => resources.delete('services', ...shown),
    countRestartedKubernetesPods: (...shown) => restarts.countRestartedPods(...shown),
    restartKubernetesPod: (...shown) => restarts.restartPod(...shown),
  } satisfies Partial<Handlers>;

  const pods = {
    // Opens no stream: the log of the past comes as the answer itself.
    readPastPodLog: (podName, containerName, scope) => logs.readPast(podName, containerName, scope),
    // Text goes out piece by piece as `onData` messages. The request can be answered while the log
    // goes on, so its answer tells nothing of the end.
    readPodLog: (podName, containerName, scope, callerId, tokenId, after) => {
      const { send, signal } = streams.open(kubernetes, 'kubernetesReadPodLog', callerId);
      const callback = (text: string) => send('onData', 'data', text);
      const end = endOf(signal, tokenId);
      // The signal tells the end instead. The listener is added before reading starts, so that a
      // cancellation in the meantime is heard.
      end.addEventListener('abort', () => send('onEnd'));
      return logs.readPodLog(podName, containerName, scope, callback, end, after);
    },
    // The caller's id is also the key under which the requests below find this terminal again.
    exec: (podName, containerName, scope, callerId) => {
      const page = streams.open(kubernetes, 'kubernetesExec', callerId);
      return terminals.open(callerId, page, viewer => shells.open(podName, containerName, scope, viewer));
    },
    // Input for a terminal that isn't found is dropped without an error.
    execSend: (callerId, input) => terminals.find(callerId)?.write(input),
    execResize: (callerId, columns, rows) => {
      // Written as a negation because NaN fails every comparison: `columns <= 0` would let it
      // through. The sum catches Infinity, which is greater than 0. So 80 by 24 passes, while 0 by
      // 24 is refused, even when no terminal is found.
      if (!(columns > 0 && rows > 0 && Number.isFinite(columns + rows))) {
        throw new Error('resizing must be done using positive cols and rows');
      }
      terminals.find(callerId)?.resize(columns, rows);
    },
    execDetach: callerId => terminals.close(callerId),
    getKubernetesPortForwards: () => portForwardService.getPortForwards(),
    createKubernetesPortForward: (config, scope) => portForwardService.createPortForward(config, scope),
    deleteKubernetesPortForward: config => portForwardService.deletePortForward(config),
  } satisfies Partial<Handlers>;

  // The four groups hold what needs a stream, a fallback or a fixed kind. The client and its parts
  // answer other requests with their own methods, so renaming one of those can take away an
  // answer.
  requests.answer(
    kubernetes,
    unite(contexts, states, objects, pods, client, resources, client.manifests, client.apiGroups),
  );
}
