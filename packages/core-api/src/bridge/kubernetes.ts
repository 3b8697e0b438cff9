import type {
  Context,
  KubernetesObject,
  V1ConfigMap,
  V1CronJob,
  V1Deployment,
  V1Ingress,
  V1Job,
  V1NamespaceList,
  V1Node,
  V1PersistentVolumeClaim,
  V1Pod,
  V1PodList,
  V1Secret,
  V1Service,
} from '@kubernetes/client-node';
import type {
  KubernetesCluster,
  KubernetesContext,
  KubernetesScope,
  KubernetesUser,
} from '../kubernetes-context.ts';
import type {
  ContextGeneralState,
  ContextHealth,
  ContextPermission,
  ContextResources,
  KubernetesTroubleshootingInformation,
  ResourceChanges,
  ResourceCount,
} from '../kubernetes-monitoring.ts';
import type { HarvikRoute, KubernetesResourceName } from '../kubernetes-resources.ts';
import type { ForwardConfig } from '../port-forward.ts';
import { area } from './area.ts';
import { request, stream } from './operation.ts';

type Named = [name: string];
type Namespaced = [name: string, namespace: string];
/** Fails when another context or namespace has become the current one since the object was shown, or another has its name. */
type Shown = [name: string, scope: KubernetesScope, uid: string];
/** Goes to the cluster of the context, whether that is still the current one or not. */
type New<Resource> = [contextName: string, namespace: string, resource: Resource];

export const kubernetes = area(
  'kubernetes-client',
  {
    kubernetesGetContexts: request<[], Context[]>(),
    kubernetesGetDetailedContexts: request<[], KubernetesContext[]>(),
    kubernetesGetCurrentContextName: request<[], string | undefined>(),
    kubernetesSetContext: request<[contextName: string], void>(),
    kubernetesDuplicateContext: request<[contextName: string], void>(),
    /** An empty namespace leaves the context without one. */
    kubernetesUpdateContext: request<
      [contextName: string, newName: string, namespace: string, cluster: string, user: string],
      void
    >(),
    /** Resolves with the contexts that are left. */
    kubernetesDeleteContext: request<[contextName: string], Context[]>(),
    kubernetesGetClusters: request<[], KubernetesCluster[]>(),
    kubernetesGetUsers: request<[], KubernetesUser[]>(),
    kubernetesGetCurrentNamespace: request<[], string | undefined>(),
    kubernetesSetCurrentNamespace: request<[namespace: string], void>(),
    kubernetesListNamespaces: request<[], V1NamespaceList>(),
    kubernetesIsAPIGroupSupported: request<[group: string], boolean>(),

    /** Checks the context anew, and monitors it from then on. */
    kubernetesRefreshContextState: request<[contextName: string], void>(),

    kubernetesGetContextsHealths: request<[], ContextHealth[]>('kubernetes:getContextsHealths'),
    kubernetesGetContextsPermissions: request<[], ContextPermission[]>('kubernetes:getContextsPermissions'),
    kubernetesGetResourcesCount: request<[], ResourceCount[]>('kubernetes:getResourcesCount'),
    /** Of the resources that can be inactive: deployments and nodes. */
    kubernetesGetActiveResourcesCount: request<[], ResourceCount[]>('kubernetes:getActiveResourcesCount'),
    /**
     * Sends all objects of a resource once, and then what changes, as long as the scope is the current one; the cancellation
     * token ends it. Nothing comes before the cluster has told what there is.
     */
    kubernetesFollowResources: stream<void>()(
      (
        scope: KubernetesScope,
        resourceName: KubernetesResourceName,
        callback: (changes: ResourceChanges) => void,
        cancellableTokenId: number,
      ) => ({
        listener: { onData: callback },
        request: callerId => [scope, resourceName, callerId, cancellableTokenId],
      }),
      { until: 'settled', confirmed: true },
    ),
    kubernetesGetResources: request<
      [contextNames: string[], resourceName: KubernetesResourceName],
      ContextResources[]
    >('kubernetes:getResources'),
    kubernetesGetTroubleshootingInformation: request<[], KubernetesTroubleshootingInformation>(
      'kubernetes:getTroubleshootingInformation',
    ),

    /** These four answer with nothing while `kubernetes.statesExperimental` is on. */
    kubernetesGetContextsGeneralState: request<[], Map<string, ContextGeneralState>>(),
    kubernetesGetCurrentContextGeneralState: request<[], ContextGeneralState>(),
    /** Has the list of a resource sent whenever it changes, and answers with what is known of it. */
    kubernetesRegisterGetCurrentContextResources: request<
      [resourceName: KubernetesResourceName],
      KubernetesObject[]
    >(),
    kubernetesUnregisterGetCurrentContextResources: request<[resourceName: KubernetesResourceName], []>(),

    kubernetesListNamespacedPod: request<
      [namespace: string, fieldSelector?: string, labelSelector?: string],
      V1PodList
    >(),
    /** In the current context unless another is named. */
    kubernetesReadNamespacedPod: request<[...Namespaced, contextName?: string], V1Pod>(),
    kubernetesReadNamespacedDeployment: request<Namespaced, V1Deployment>(),
    kubernetesReadNamespacedPersistentVolumeClaim: request<Namespaced, V1PersistentVolumeClaim>(),
    kubernetesReadNode: request<Named, V1Node>(),
    kubernetesReadNamespacedIngress: request<Namespaced, V1Ingress>(),
    kubernetesReadNamespacedRoute: request<Namespaced, HarvikRoute | undefined>(),
    kubernetesReadNamespacedService: request<Namespaced, V1Service>(),
    kubernetesReadNamespacedConfigMap: request<Namespaced, V1ConfigMap>(),
    kubernetesReadNamespacedSecret: request<Namespaced, V1Secret>(),
    kubernetesReadNamespacedCronJob: request<Namespaced, V1CronJob>(),
    kubernetesReadNamespacedJob: request<Namespaced, V1Job>(),

    kubernetesCreatePod: request<New<V1Pod>, V1Pod>(),
    kubernetesCreateService: request<New<V1Service>, V1Service>(),
    kubernetesCreateIngress: request<New<V1Ingress>, V1Ingress>(),
    harvikCreateRoute: request<New<HarvikRoute>, HarvikRoute>('harvik-client:createRoute'),
    /** Those of the current namespace. */
    kubernetesListRoutes: request<[], HarvikRoute[]>(),
    /** Leaves objects that exist as they are. */
    kubernetesCreateResourcesFromFile: request<
      [contextName: string, filePath: string, namespace?: string],
      void
    >(),
    /** Resolves with the objects that were created or changed. */
    kubernetesApplyResourcesFromFile: request<
      [contextName: string, filePath: string | string[], namespace?: string],
      KubernetesObject[]
    >(),
    /** With the text that the user has changed, only the changes are applied, what was taken away among them. */
    kubernetesApplyResourcesFromYAML: request<
      [contextName: string, yaml: string, before?: string],
      KubernetesObject[]
    >(),
    /** How many pods a restart of one takes away, with what controls it. */
    countRestartedKubernetesPods: request<Shown, number>('countRestartedPods'),
    restartKubernetesPod: request<Shown, void>('restartPod'),

    kubernetesDeletePod: request<Shown, void>(),
    kubernetesDeleteDeployment: request<Shown, void>(),
    kubernetesDeleteConfigMap: request<Shown, void>(),
    kubernetesDeleteSecret: request<Shown, void>(),
    kubernetesDeleteCronJob: request<Shown, void>(),
    kubernetesDeleteJob: request<Shown, void>(),
    kubernetesDeletePersistentVolumeClaim: request<Shown, void>(),
    kubernetesDeleteIngress: request<Shown, void>(),
    kubernetesDeleteRoute: request<Shown, void>(),
    kubernetesDeleteService: request<Shown, void>(),

    /** The newest lines of the log, each after its time: as many as a terminal keeps. */
    kubernetesReadPastPodLog: request<
      [podName: string, containerName: string, scope: KubernetesScope],
      string
    >(),
    /**
     * Follows the log until the cancellation token ends it: the callback gets `data` with each piece of text. With the time of a
     * line, only what comes after that one.
     */
    kubernetesReadPodLog: stream<void>()(
      (
        podName: string,
        containerName: string,
        scope: KubernetesScope,
        callback: (name: string, data: string) => void,
        cancellableTokenId?: number,
        after?: string,
      ) => ({
        // The end only lets the bridge forget the callback.
        listener: { onData: callback, onEnd: () => {} },
        request: callerId => [podName, containerName, scope, callerId, cancellableTokenId, after],
      }),
      { firstId: 0, confirmed: true },
    ),
    /** Opens a terminal, and resolves with the id that `kubernetesExecSend` and `kubernetesExecResize` take. */
    kubernetesExec: stream<number>()(
      (
        podName: string,
        containerName: string,
        scope: KubernetesScope,
        onStdOut: (data: string) => void,
        onStdErr: (data: string) => void,
        onClose: () => void,
      ) => ({
        listener: { onData: onStdOut, onError: onStdErr, onEnd: onClose },
        request: callerId => [podName, containerName, scope, callerId],
      }),
      {
        name: 'execIntoContainer',
        replies: { onEnd: 'kubernetes-client:execIntoContainer-onClose' },
        confirmed: true,
      },
    ),
    kubernetesExecSend: request<[callerId: number, input: string], void>('execIntoContainerSend'),
    kubernetesExecResize: request<[callerId: number, columns: number, rows: number], void>(
      'execIntoContainerResize',
    ),
    /** The shell goes on, and shows its screen to who opens it the next time. */
    kubernetesExecDetach: request<[callerId: number], void>('execIntoContainerDetach'),

    getKubernetesPortForwards: request<[], ForwardConfig[]>('getPortForwards'),
    /** Resolves once the local port can be used. */
    createKubernetesPortForward: request<
      [config: Omit<ForwardConfig, 'id'>, scope: KubernetesScope],
      ForwardConfig
    >('createPortForward'),
    deleteKubernetesPortForward: request<[config: ForwardConfig], void>('deletePortForward'),
  },
  'kubernetes',
);
