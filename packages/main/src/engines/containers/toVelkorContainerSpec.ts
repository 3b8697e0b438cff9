/*
 * Translates Docker's options for creating a container into the spec of the Velkor engine, mostly
 * by renaming fields. Security options are checked first, so an option that can't be carried over
 * throws before a spec exists. Mounts and security options each need several fields of the result,
 * so helpers build those as partial objects that are spread into the spec. A field that Docker's
 * options leave out mostly ends up undefined.
 */
import type { ContainerCreateOptions, HostConfig } from '@velkor-desktop/core-api/container-create-options';
import type { VelkorContainerSpec } from '@velkor-desktop/core-api/velkor-container-spec';
import { convertPortBindings } from './convertPortBindings.ts';
import { getContainerCreateMountOptionFromBind } from './getContainerCreateMountOptionFromBind.ts';
import { parseEnvironment } from './parseEnvironment.ts';
import { refuseLostProtection } from './refuseLostProtection.ts';

/**
 * Only an option that equals one of these words as a whole is taken as a policy; "seccomp=default"
 * would be read as a profile path instead.
 */
const SECCOMP_POLICIES = ['empty', 'default', 'image'];

/** Says in the terms of the Velkor engine's own API what Docker's creation options say. */
export function toVelkorContainerSpec(options: ContainerCreateOptions): VelkorContainerSpec {
  const { Entrypoint, HostConfig: host = {} } = options;
  // The name may be an empty string as well as undefined, hence || and not ??. Without a name, the
  // message reads "Container of busybox …".
  refuseLostProtection(options.name || `of ${options.Image}`, host.SecurityOpt);
  return {
    name: options.name,
    pod: options.pod,
    image: options.Image,
    command: options.Cmd,
    entrypoint: typeof Entrypoint === 'string' ? [Entrypoint] : Entrypoint,
    env: options.Env && parseEnvironment(options.Env.filter(entry => entry.includes('='))),
    hostname: options.Hostname,
    user: options.User,
    labels: options.Labels,
    work_dir: options.WorkingDir,
    ...toMounts(host),
    portmappings: convertPortBindings(host.PortBindings, options.name ?? ''),
    stop_timeout: options.StopTimeout,
    healthconfig: options.HealthCheck,
    restart_policy: host.RestartPolicy?.Name,
    restart_tries: host.RestartPolicy?.MaximumRetryCount,
    remove: host.AutoRemove,
    ...toSecurityOptions(host.SecurityOpt),
    cap_add: host.CapAdd,
    cap_drop: host.CapDrop,
    privileged: host.Privileged,
    netns: host.NetworkMode ? { nsmode: host.NetworkMode } : undefined,
    read_only_filesystem: host.ReadonlyRootfs,
    dns_server: host.Dns,
    hostadd: host.ExtraHosts,
    userns: host.UsernsMode,
    devices: host.Devices?.map(device => ({ path: device.PathOnHost })),
    secrets: options.Secrets,
    secret_env: options.SecretEnv,
    terminal: options.Tty,
    stdin: options.OpenStdin,
  };
}

/** Docker names volumes where it names paths; this engine wants them apart. */
function toMounts({ Mounts, Binds }: HostConfig): Pick<VelkorContainerSpec, 'mounts' | 'volumes'> {
  // Without either list, both keys are absent from the spec instead of being empty lists.
  if (!Mounts && !Binds) return {};
  const mounts = (Mounts ?? []).map(mount => ({
    Type: mount.Type,
    Source: mount.Source,
    Destination: mount.Target,
    Propagation: mount.BindOptions?.Propagation ?? '',
    RW: !mount.ReadOnly,
    Options: [...(mount.ReadOnly ? ['ro'] : []), ...(mount.Mode ? [mount.Mode] : [])],
  }));
  // A bind that can't be parsed gives undefined, which the empty list turns into no element at
  // all.
  const binds = (Binds ?? []).flatMap(bind => getContainerCreateMountOptionFromBind(bind) ?? []);
  // groupBy leaves out a group that has no members, so both need a default.
  const { volume = [], path = [] } = Object.groupBy([...mounts, ...binds], ({ Type }) =>
    Type === 'volume' ? 'volume' : 'path',
  );
  return {
    mounts: path,
    volumes: volume.map(({ Source, Destination, Options }) => ({ Name: Source, Dest: Destination, Options })),
  };
}

/**
 * For "label=type:t", "label=level:l" and "seccomp= /profile " this gives two SELinux options and
 * the path "/profile", trimmed. Of several policies or profiles the last one wins, while labels
 * add up.
 */
function toSecurityOptions(options: string[] = []) {
  const valuesOf = (prefix: string): string[] =>
    options.filter(option => option.startsWith(prefix)).map(option => option.slice(prefix.length).trim());
  return {
    seccomp_policy: options.findLast(option => SECCOMP_POLICIES.includes(option)),
    seccomp_profile_path: valuesOf('seccomp=').at(-1),
    selinux_opts: valuesOf('label='),
  };
}
