/*
 * Turns a node of the cluster into what its row shows: a status, a role and a few facts about its
 * system. Facts that the node doesn't report become empty strings, so the columns have a text in
 * any case.
 */
import type { V1Node } from '@kubernetes/client-node';
import type { KindDetails, KubernetesRow } from '../KubernetesRow.ts';

export type NodeRole = 'control-plane' | 'node';

interface NodeDetails extends KindDetails {
  role: NodeRole;
  version: string;
  osImage: string;
  kernelVersion: string;
  containerRuntime: string;
  hasGpu: boolean;
}

export type NodeUI = KubernetesRow & NodeDetails;

const CONTROL_PLANE_LABELS = ['node-role.kubernetes.io/control-plane', 'node-role.kubernetes.io/master'];
const ROLE_LABEL = 'kubernetes.io/role';
/**
 * Maps the values of the role label to the two roles shown; other values give undefined.
 */
const ROLES = new Map<string | undefined, NodeRole>([
  ['master', 'control-plane'],
  ['control-plane', 'control-plane'],
  ['node', 'node'],
  ['worker', 'node'],
]);
/** What a node can offer to containers, by the names that the makers' plug-ins give it. */
const GPU_RESOURCE = /^(nvidia\.com\/gpu$|amd\.com\/gpu$|gpu\.intel\.com\/)/;

export function getNodeUI(node: V1Node): NodeDetails {
  const { nodeInfo, conditions = [] } = node.status ?? {};
  // No Ready condition means STOPPED. One that is 'False' or 'Unknown' gives DEGRADED.
  const ready = conditions.find(({ type }) => type === 'Ready');
  return {
    status: !ready ? 'STOPPED' : ready.status === 'True' ? 'RUNNING' : 'DEGRADED',
    role: getRole(node.metadata?.labels),
    version: nodeInfo?.kubeletVersion ?? '',
    osImage: nodeInfo?.osImage ?? '',
    kernelVersion: nodeInfo?.kernelVersion ?? '',
    containerRuntime: nodeInfo?.containerRuntimeVersion ?? '',
    hasGpu: hasGpu(node),
  };
}

/**
 * Goes by the resource names in the capacity, not by their amounts.
 */
export function hasGpu({ status }: V1Node): boolean {
  return Object.keys(status?.capacity ?? {}).some(resource => GPU_RESOURCE.test(resource));
}

function getRole(labels: Record<string, string> = {}): NodeRole {
  // The label's presence counts, since its value is usually empty. A known value of the role label
  // comes first: 'worker' gives 'node' even beside a control-plane label.
  const isControlPlane = CONTROL_PLANE_LABELS.some(label => label in labels);
  return ROLES.get(labels[ROLE_LABEL]) ?? (isControlPlane ? 'control-plane' : 'node');
}
