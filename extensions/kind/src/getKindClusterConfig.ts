import { stringify } from 'yaml';

/** Where the ingress controller may run. */
const NODE_PATCH = `kind: InitConfiguration
nodeRegistration:
  kubeletExtraArgs:
    node-labels: "ingress-ready=true"
`;

/** Describes to `kind` a cluster of one node, whose ports for web pages this machine can reach. */
export function getKindClusterConfig(
  clusterName: string,
  httpHostPort: number,
  httpsHostPort: number,
  controlPlaneImage?: string,
): string {
  const config = {
    kind: 'Cluster',
    apiVersion: 'kind.x-k8s.io/v1alpha4',
    name: clusterName,
    nodes: [
      {
        role: 'control-plane',
        ...(controlPlaneImage && { image: controlPlaneImage }),
        kubeadmConfigPatches: [NODE_PATCH],
        extraPortMappings: [
          { containerPort: 80, hostPort: httpHostPort, protocol: 'TCP' },
          { containerPort: 443, hostPort: httpsHostPort, protocol: 'TCP' },
        ],
      },
    ],
  };
  // `kind` takes more words for something else than a text than the newer version of the language does.
  return stringify(config, { schema: 'yaml-1.1', indentSeq: false, lineWidth: 0 });
}
