/*
 * Translates the run form into the options with which the engine creates a container, reading the
 * form without changing it. Rows that are not filled in far enough are dropped silently here;
 * `RunImageForm` looks for gaps beforehand and tells the user. Ports are left to `mapPorts`, whose
 * errors pass through to the caller, and command texts are split unless they still match the
 * image.
 */
import type { ContainerCreateOptions } from '@velkor-desktop/core-api/container-create-options';
import type Dockerode from 'dockerode';
import { NO_NAME } from '../ImageInfoUI.ts';
import { joinCommandLine, splitCommandLine } from './commandLine.ts';
import { mapPorts } from './mapPorts.ts';
import type { Device, ImageConfig, RunForm } from './RunForm.ts';
import type { RunnableImage } from './RunnableImage.ts';

/** What the form asks of the engine. Fails when a range of ports is none, or has no counterpart of its length. */
export function buildContainerCreateOptions(
  { basic, advanced, networking, security }: RunForm,
  { id, name, tag }: RunnableImage,
  config: ImageConfig,
): ContainerCreateOptions {
  // Order matters, as the last mapping for a container port wins: the user's own rows come after
  // the image's ports and override them. The image's ports aren't filtered here, so a range
  // without a host port would throw; `RunImageForm` takes such ranges out first.
  const { ExposedPorts, PortBindings } = mapPorts([
    // A container in the network of another one may expose nothing itself.
    ...(networking.networkingMode === 'choice-container' ? [] : basic.containerPortMapping),
    ...basic.hostContainerPortMappings.filter(
      ({ hostPort, containerPort }) => hostPort.port && containerPort,
    ),
  ]);
  const secretsOfType = (type: string) => basic.secretMappings.filter(secret => secret.type === type);
  const { restartPolicyName: policy, restartPolicyMaxRetryCount } = advanced;

  // Several settings become undefined when empty, while lists such as `Binds` and `CapAdd` stay as
  // empty arrays. An image without a usable name and tag is run by its id.
  return {
    Image: tag && name !== NO_NAME ? `${name}:${tag}` : id,
    Env: basic.environmentVariables.filter(({ key }) => key).map(({ key, value }) => `${key}=${value}`),
    EnvFiles: filled(basic.environmentFiles),
    name: basic.containerName,
    HostConfig: {
      Binds: basic.volumeMounts
        .filter(({ source, target }) => source && target)
        .map(({ source, target }) => `${source}:${target}`),
      AutoRemove: advanced.autoRemove,
      RestartPolicy: {
        Name: policy,
        ...(policy === 'on-failure' && { MaximumRetryCount: restartPolicyMaxRetryCount }),
      },
      PortBindings,
      SecurityOpt: filled(security.securityOpts),
      Privileged: security.privileged,
      ReadonlyRootfs: security.readOnly,
      CapAdd: filled(security.capAdds),
      CapDrop: filled(security.capDrops),
      NetworkMode: getNetworkMode(networking),
      Devices: unlessEmpty(advanced.devices.filter(({ host }) => host).map(toDeviceMapping)),
      Dns: unlessEmpty(filled(networking.dnsServers)),
      ExtraHosts: unlessEmpty(
        networking.extraHosts.filter(({ host, ip }) => host && ip).map(({ host, ip }) => `${host}:${ip}`),
      ),
      UsernsMode: security.userNamespace || undefined,
    },
    ExposedPorts,
    Tty: advanced.useTty,
    OpenStdin: advanced.useInteractive,
    Secrets: secretsOfType('mount').map(({ name, target }) => ({ Source: name, Target: target })),
    SecretEnv: Object.fromEntries(secretsOfType('env').map(({ name, target }) => [target, name])),
    Cmd: getArguments(basic.command, config.Cmd),
    Entrypoint: getArguments(basic.entrypoint, config.Entrypoint),
    User: advanced.runUser || undefined,
    Hostname: networking.hostname || undefined,
  };
}

function filled(texts: readonly string[]): string[] {
  return texts.filter(Boolean);
}

function unlessEmpty<Entry>(entries: Entry[]): Entry[] | undefined {
  return entries.length > 0 ? entries : undefined;
}

/** What the user left as the image has it goes back as it came: not every argument survives being part of a text. */
function getArguments(text: string, ofImage?: string | string[] | null): string[] | undefined {
  // Blank text means no arguments at all, not a list with an empty one.
  if (!text.trim()) return undefined;
  // The comparison needs the text untrimmed: an empty last argument leaves a blank at the end of
  // the joined text. One changed character is enough to have the whole text split anew, and a
  // command that the image holds as a string is split in any case.
  return Array.isArray(ofImage) && text === joinCommandLine(ofImage) ? ofImage : splitCommandLine(text);
}

function getNetworkMode(networking: RunForm['networking']): string {
  const { networkingMode, networkingModeUserNetwork, networkingModeUserContainer } = networking;
  if (networkingMode === 'choice-network') return networkingModeUserNetwork;
  if (networkingMode === 'choice-container') return `container:${networkingModeUserContainer}`;
  // Other modes are already what the engine expects, such as `bridge` for an untouched form.
  return networkingMode;
}

function toDeviceMapping({ host, container, read, write, mknod }: Device): Dockerode.DeviceMapping {
  // The letters keep the order r, w, m: read and mknod alone give `rm`. With none chosen the text
  // is empty, and `rwm` takes its place below.
  const permissions = `${read ? 'r' : ''}${write ? 'w' : ''}${mknod ? 'm' : ''}`;
  return {
    PathOnHost: host,
    PathInContainer: container || host,
    CgroupPermissions: permissions || 'rwm',
  };
}
