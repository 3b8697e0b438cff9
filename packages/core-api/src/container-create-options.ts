import type * as Dockerode from 'dockerode';
import type { EngineObjectRef } from './engine-info.ts';

/** The engine's creation request, with what the application adds to it. */
export interface ContainerCreateOptions
  extends Omit<Dockerode.ContainerCreateOptions, 'HostConfig' | 'Healthcheck' | 'abortSignal'> {
  HostConfig?: HostConfig;
  HealthCheck?: Dockerode.HealthConfig;
  /** The id or name of the pod to create the container in. */
  pod?: string;
  /** Starts the container once it is created; true when not given. */
  start?: boolean;
  /** Paths of files with lines KEY=VALUE for the environment. */
  EnvFiles?: string[];
  Secrets?: SecretMount[];
  /** Names of secrets by the environment variable that gets their data. */
  SecretEnv?: Record<string, string>;
}

export interface CreatedContainer extends EngineObjectRef {
  /** What the engine has to say against the options, of which it may have ignored some. */
  warnings?: string[];
}

export interface SecretMount {
  /** The secret's name. */
  Source: string;
  /** The path in the container. */
  Target: string;
}

/** The part of a container's set-up that depends on its machine. */
export interface HostConfig
  extends Omit<
    Dockerode.HostConfig,
    | 'PortBindings'
    | 'CapAdd'
    | 'CapDrop'
    | 'Dns'
    | 'DnsOptions'
    | 'ExtraHosts'
    | 'Links'
    | 'VolumesFrom'
    | 'SecurityOpt'
    | 'Devices'
    | 'Mounts'
  > {
  /** By container port and protocol, such as `80/tcp`. */
  PortBindings?: Record<string, Dockerode.PortBinding[] | null>;
  CapAdd?: string[];
  CapDrop?: string[];
  Dns?: string[];
  DnsOptions?: string[];
  /** Each a host name, a colon and its address. */
  ExtraHosts?: string[];
  Links?: string[];
  VolumesFrom?: string[];
  SecurityOpt?: string[];
  Devices?: Dockerode.DeviceMapping[];
  Mounts?: MountSettings[];
}

export interface MountSettings extends Dockerode.MountSettings {
  /** A further option of the Velkor engine, such as `Z`: containers then can read the path on hosts with SELinux. */
  Mode?: string;
}
