import type * as Dockerode from 'dockerode';
import type { SecretMount } from './container-create-options.ts';

/** The creation request of the Velkor engine's own API. */
export interface VelkorContainerSpec {
  name?: string;
  /** The id or name of the pod to create the container in. */
  pod?: string;
  image?: string;
  command?: string[];
  entrypoint?: string[];
  env?: Record<string, string>;
  hostname?: string;
  user?: string;
  labels?: Record<string, string>;
  work_dir?: string;
  mounts?: VelkorMount[];
  volumes?: VelkorVolumeMount[];
  portmappings?: PortMapping[];
  stop_timeout?: number;
  healthconfig?: Dockerode.HealthConfig;
  restart_policy?: string;
  restart_tries?: number;
  remove?: boolean;
  seccomp_policy?: string;
  seccomp_profile_path?: string;
  selinux_opts?: string[];
  cap_add?: string[];
  cap_drop?: string[];
  privileged?: boolean;
  netns?: { nsmode: string };
  read_only_filesystem?: boolean;
  dns_server?: string[];
  hostadd?: string[];
  userns?: string;
  devices?: { path: string }[];
  secrets?: SecretMount[];
  secret_env?: Record<string, string>;
  terminal?: boolean;
  stdin?: boolean;
}

export interface VelkorVolumeMount {
  Name: string;
  Dest: string;
  Options?: string[];
}

/** Of a path. */
export interface VelkorMount {
  Type: string;
  Source: string;
  Destination: string;
  Propagation?: string;
  RW?: boolean;
  Options?: string[];
}

export interface PortMapping {
  container_port: number;
  /** Chosen by the engine when not given. */
  host_port?: number;
  /** Every address of the machine when not given. */
  host_ip?: string;
  /** How many ports follow one another, the first included. */
  range?: number;
  protocol?: string;
}
