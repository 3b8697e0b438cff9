import type { ConnectionParameters } from '@velkor-desktop/api';

/** What a new cluster is to be like. */
export interface ClusterSettings {
  /** A file of the user's that says it instead of the next fields. */
  configFile?: string;
  name: string;
  provider: string;
  httpHostPort: number;
  httpsHostPort: number;
  controlPlaneImage?: string;
  ingressController: boolean;
}

/** Reads the values of the form, in which ports are texts. */
export function readClusterSettings(parameters: ConnectionParameters): ClusterSettings {
  const read = (key: string): unknown => parameters[`kind.cluster.creation.${key}`];
  const readText = (key: string): string | undefined => {
    const value = read(key);
    return typeof value === 'string' && value ? value : undefined;
  };
  return {
    configFile: readText('configFile'),
    name: readText('name') ?? 'kind',
    provider: readText('provider') ?? 'docker',
    httpHostPort: Number(read('http.port') || 9090),
    httpsHostPort: Number(read('https.port') || 9443),
    controlPlaneImage: readText('controlPlaneImage'),
    ingressController: Boolean(read('ingress')),
  };
}
