/*
 * Compares the whole compose document made for an extension, so that a field that is lost or added
 * by mistake shows up. One input has two services that differ in what they already bring along;
 * the other is empty and has no socket.
 */
import { expect, test } from 'vitest';
import { parse } from 'yaml';
import { enhanceCompose, toBackendMark } from './enhanceCompose.ts';

/**
 * Has each form that needs its own treatment: labels as a list, one with a second equals sign in
 * its value, volumes as text, as objects and without a source, and a service with its own
 * `volumes_from` and restart policy.
 */
const COMPOSE = `
services:
  backend:
    image: \${DESKTOP_PLUGIN_IMAGE}
    labels: [tier=back, "query=a=b"]
    volumes:
      - /var/run/docker.sock.raw:/var/run/docker.sock:ro
      - { type: bind, source: /var/run/docker.sock.raw, target: /engine }
      - { type: tmpfs, target: /cache }
  database:
    image: postgres@sha256:ab
    volumes_from: [backend]
    deploy: { restart_policy: { condition: on-failure }, replicas: 2 }
volumes: { data: {} }`;

const backend = {
  image: 'acme/tools',
  extensionId: 'acme.tools',
  appId: 'io.app',
  access: { port: 10_004, key: 'abc' },
};
const labels = {
  'io.app.extension': 'true',
  'io.app.extensionName': 'acme.tools',
  'com.docker.desktop.extension': 'true',
  'com.docker.desktop.extension.name': 'acme.tools',
};

test('puts a service beside those of the extension that leads from a local port to its socket', () => {
  // The default for services that set no condition; `database` keeps its `on-failure`.
  const restart_policy = { condition: 'any' };
  // Only `backend` has the placeholder as its image, so only it gets the new image and the mark.
  // The key is in the relay's environment, while the command merely names the variable.
  expect(enhanceCompose(parse(COMPOSE), { ...backend, socket: 'api.sock' })).toEqual({
    volumes: { data: {} },
    services: {
      backend: {
        image: 'acme/tools',
        labels: {
          ...{ tier: 'back', query: 'a=b', ...labels, 'io.app.vm-service': 'true' },
          'io.app.vm-service-mark': toBackendMark('acme.tools', 'abc'),
        },
        deploy: { restart_policy },
        volumes: [
          '/var/run/docker.sock:/var/run/docker.sock:ro',
          { type: 'bind', source: '/var/run/docker.sock', target: '/engine' },
          { type: 'tmpfs', target: '/cache' },
        ],
        volumes_from: ['velkor-desktop-socket'],
      },
      database: {
        image: 'postgres@sha256:ab',
        labels,
        deploy: { restart_policy: { condition: 'on-failure' }, replicas: 2 },
        volumes_from: ['backend', 'velkor-desktop-socket'],
      },
      'velkor-desktop-socket': {
        image: 'alpine/socat',
        entrypoint: '/bin/sh',
        command: [
          '-c',
          String.raw`chmod -R 777 /run/guest-services && socat TCP-LISTEN:10004,reuseaddr,fork SYSTEM:'read -r question; echo $$question$$RELAY_KEY | sha256sum; read -r key; case $$key in ($$RELAY_KEY) exec socat - UNIX-CLIENT\:/run/guest-services/api.sock;; esac' && sleep infinity`,
        ],
        environment: { RELAY_KEY: 'abc' },
        volumes: ['/run/guest-services'],
        stop_signal: 'SIGKILL',
        ports: ['127.0.0.1:10004:10004'],
        labels,
        deploy: { restart_policy },
      },
    },
  });
  // Without a socket there is nothing to lead to, so no port is opened. The service is still
  // there, because others take their volumes from it.
  expect(enhanceCompose({}, backend)).toMatchObject({ services: { 'velkor-desktop-socket': { ports: [] } } });
});
