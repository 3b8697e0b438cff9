import { createHmac } from 'node:crypto';
import { z } from 'zod';
import type { BackendAccess } from './BackendFiles.ts';

export const RELAY_SERVICE = 'velkor-desktop-socket';
const SOCKETS = '/run/guest-services';
const ENGINE_SOCKET = '/var/run/docker.sock';

const ComposeSchema = z.looseObject({
  services: z
    .record(
      z.string(),
      z.looseObject({
        image: z.string().optional(),
        labels: z.union([z.array(z.string()), z.record(z.string(), z.unknown())]).nullish(),
        deploy: z.looseObject({ restart_policy: z.looseObject({}).optional() }).optional(),
        volumes: z.array(z.union([z.string(), z.looseObject({ source: z.string().optional() })])).nullish(),
        volumes_from: z.array(z.string()).optional(),
      }),
    )
    .nullish(),
});

interface ExtensionBackend {
  /** What stands in the compose file as `${DESKTOP_PLUGIN_IMAGE}`. Services with it run the extension's commands. */
  image: string;
  /** A service that runs them whatever its image is. */
  service?: string | undefined;
  extensionId: string;
  /** Starts the labels by which the application finds the extension's containers. */
  appId: string;
  /** The file name of the socket that the page reaches. */
  socket?: string | undefined;
  access: Required<BackendAccess>;
}

/**
 * Makes an extension's compose file one that any engine can run, beside a service that holds the folder for sockets and takes
 * connections to one of them on a port of this machine, from those who begin with the key.
 */
export function enhanceCompose(document: unknown, backend: ExtensionBackend): object {
  const { image, extensionId, appId, socket, access } = backend;
  const { port, key } = access;
  const { services, ...rest } = ComposeSchema.parse(document);
  const relay = {
    image: 'alpine/socat',
    entrypoint: '/bin/sh',
    command: [
      '-c',
      [
        `chmod -R 777 ${SOCKETS}`,
        socket && `socat TCP-LISTEN:${port},reuseaddr,fork SYSTEM:'${leadOn(socket)}'`,
        'sleep infinity',
      ]
        .filter(Boolean)
        .join(' && '),
    ],
    // Everybody on the machine can read the command.
    environment: { RELAY_KEY: key },
    volumes: [SOCKETS],
    // It has nothing to finish.
    stop_signal: 'SIGKILL',
    ports: socket ? [`127.0.0.1:${port}:${port}`] : [],
  };
  const all: NonNullable<typeof services> = { ...services, [RELAY_SERVICE]: relay };
  const enhanced = Object.entries(all).map(([name, service]) => {
    const isExtensionImage = service.image === `\${DESKTOP_PLUGIN_IMAGE}`;
    const { deploy, volumes, volumes_from = [] } = service;
    return [
      name,
      {
        ...service,
        ...(isExtensionImage && { image }),
        ...(volumes && { volumes: volumes.map(withEngineSocket) }),
        labels: {
          ...toRecord(service.labels ?? {}),
          [`${appId}.extension`]: 'true',
          [`${appId}.extensionName`]: extensionId,
          'com.docker.desktop.extension': 'true',
          'com.docker.desktop.extension.name': extensionId,
          ...((isExtensionImage || name === backend.service) && {
            [`${appId}.vm-service`]: 'true',
            [`${appId}.vm-service-mark`]: toBackendMark(extensionId, key),
          }),
        },
        deploy: { ...deploy, restart_policy: { condition: 'any', ...deploy?.restart_policy } },
        ...(name !== RELAY_SERVICE && { volumes_from: [...volumes_from, RELAY_SERVICE] }),
      },
    ];
  });
  return { ...rest, services: Object.fromEntries(enhanced) };
}

/** Docker Desktop also has the engine's socket under a name that no other engine knows. */
function withEngineSocket(volume: string | { source?: string | undefined }): string | object {
  const source = typeof volume === 'string' ? volume.split(':')[0] : volume.source;
  if (source !== `${ENGINE_SOCKET}.raw`) return volume;
  return typeof volume === 'string' ? volume.replace('.raw', '') : { ...volume, source: ENGINE_SOCKET };
}

/** Only the container that was made for the extension has it: the other labels can stand in any image. */
export function toBackendMark(extensionId: string, key: string): string {
  return createHmac('sha256', key).update(extensionId).digest('hex');
}

/**
 * For each connection: first shows the caller that this is the relay, then lets those in who have the key. Compose makes one
 * dollar sign of two, and socat takes a plain colon for its own.
 */
function leadOn(socket: string): string {
  return [
    'read -r question; echo $$question$$RELAY_KEY | sha256sum',
    `read -r key; case $$key in ($$RELAY_KEY) exec socat - UNIX-CLIENT\\:${SOCKETS}/${socket};; esac`,
  ].join('; ');
}

/** A compose file may also list its labels, each as `name=value`. */
function toRecord(labels: string[] | Record<string, unknown>): Record<string, unknown> {
  if (!Array.isArray(labels)) return labels;
  return Object.fromEntries(
    labels.map(label => {
      const [name = '', ...value] = label.split('=');
      return [name, value.join('=')];
    }),
  );
}
