/** One page of an installed Docker Desktop extension. */
export interface ContributionInfo {
  id: string;
  extensionId: string;
  description: string;
  displayName: string;
  publisher: string;
  version: string;
  name: string;
  type: 'docker';
  uiUri: string;
  /** A data URL. */
  icon: string;
  /** The compose file of the extension's backend, where it has one. */
  vmCustomizedComposeFile?: string;
  /** The local port through which the page reaches the backend's socket. */
  vmServicePort?: number;
  /** The folder of the programs that the extension runs on the host. */
  hostEnvPath: string;
  storagePath: string;
}
