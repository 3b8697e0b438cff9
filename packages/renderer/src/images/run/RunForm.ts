import type { ImageInspectInfo } from '@velkor-desktop/core-api/image-info';
import { joinCommandLine } from './commandLine.ts';

export type ImageConfig = ImageInspectInfo['Config'];

/** What the user sets to run an image: a group for each tab. Rows that are left empty count for nothing. */
export interface RunForm {
  basic: {
    containerName: string;
    entrypoint: string;
    command: string;
    volumeMounts: VolumeMount[];
    /** The ports that the image exposes. */
    containerPortMapping: PortMapping[];
    /** The ports that the user adds. */
    hostContainerPortMappings: PortMapping[];
    environmentVariables: EnvironmentVariable[];
    /** Paths. */
    environmentFiles: string[];
    secretMappings: SecretMapping[];
  };
  advanced: {
    useTty: boolean;
    useInteractive: boolean;
    runUser?: string;
    autoRemove: boolean;
    /** As the engine names it; empty for none. */
    restartPolicyName: string;
    restartPolicyMaxRetryCount: number;
    devices: Device[];
  };
  networking: {
    hostname?: string;
    dnsServers: string[];
    extraHosts: ExtraHost[];
    /** A mode of the engine, or one of those that take a further choice. */
    networkingMode: string;
    /** The id of the network for the mode `choice-network`. */
    networkingModeUserNetwork: string;
    /** The id of the container for the mode `choice-container`. */
    networkingModeUserContainer: string;
  };
  security: {
    privileged: boolean;
    readOnly: boolean;
    securityOpts: string[];
    capAdds: string[];
    capDrops: string[];
    userNamespace?: string;
  };
}

export interface VolumeMount {
  /** A host path or a volume's name. */
  sourceType: 'bind' | 'volume';
  source: string;
  target: string;
}

/** A port of the machine, or a range such as `9000-9005`. */
export interface HostPort {
  port: string;
  /** Why it can't be used; empty when it can. */
  error: string;
}

export interface PortMapping {
  hostPort: HostPort;
  /** A port or a range, with or without its protocol: `80/tcp`. */
  containerPort: string;
}

export interface EnvironmentVariable {
  key: string;
  value: string;
}

export interface SecretMapping {
  name: string;
  /** A path in the container for `mount`, an environment variable for `env`. */
  target: string;
  type: string;
}

export interface Device {
  host: string;
  /** The host's path when empty. */
  container: string;
  read: boolean;
  write: boolean;
  mknod: boolean;
}

export interface ExtraHost {
  host: string;
  ip: string;
}

export const newVolumeMount = (): VolumeMount => ({ sourceType: 'bind', source: '', target: '' });
export const newPortMapping = (containerPort = '', port = ''): PortMapping => ({
  hostPort: { port, error: '' },
  containerPort,
});
export const newEnvironmentVariable = (): EnvironmentVariable => ({ key: '', value: '' });
export const newDevice = (): Device => ({
  host: '',
  container: '',
  read: false,
  write: false,
  mknod: false,
});
export const newExtraHost = (): ExtraHost => ({ host: '', ip: '' });

/** The form as the image asks for it, with a port of the machine proposed for each that the image exposes. */
export function createRunForm({ Cmd, Entrypoint }: ImageConfig, ports: PortMapping[]): RunForm {
  return {
    basic: {
      containerName: '',
      entrypoint: joinCommandLine(Entrypoint),
      command: joinCommandLine(Cmd),
      volumeMounts: [newVolumeMount()],
      containerPortMapping: ports,
      hostContainerPortMappings: [],
      environmentVariables: [newEnvironmentVariable()],
      environmentFiles: [''],
      secretMappings: [],
    },
    advanced: {
      useTty: true,
      useInteractive: true,
      autoRemove: false,
      restartPolicyName: '',
      restartPolicyMaxRetryCount: 1,
      devices: [newDevice()],
    },
    networking: {
      dnsServers: [''],
      extraHosts: [newExtraHost()],
      networkingMode: 'bridge',
      networkingModeUserNetwork: '',
      networkingModeUserContainer: '',
    },
    security: {
      privileged: false,
      readOnly: false,
      securityOpts: [''],
      capAdds: [''],
      capDrops: [''],
    },
  };
}
