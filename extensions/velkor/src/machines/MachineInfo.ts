/** A machine as `machine list` tells of it. Sizes are decimal texts in bytes. */
export interface MachineJSON {
  Name: string;
  CPUs: number;
  Memory: string;
  DiskSize: string;
  Running: boolean;
  /** It runs, but isn't ready yet. */
  Starting: boolean;
  /** Commands of the engine's program go to this one when they name none. */
  Default: boolean;
  /** What runs it, such as `wsl`. */
  VMType: string;
  Port: number;
  RemoteUsername: string;
  IdentityPath: string;
  UserModeNetworking?: boolean;
}

/** What the application shows of a machine. Sizes are in bytes, usages are percentages. */
export interface MachineInfo {
  name: string;
  memory: number;
  cpus: number;
  diskSize: number;
  userModeNetworking: boolean;
  cpuUsage: number;
  diskUsage: number;
  memoryUsage: number;
  vmType: string;
  port: number;
  remoteUsername: string;
  identityPath: string;
}
