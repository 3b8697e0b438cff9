/*
 * Runs FieldCheck against a local HTTP server that plays a cluster and knows two answers: its
 * version and its definitions. Each test chooses the minor version and the paths answered with
 * 403, and gets back a function that checks one object with the given spec. That function resolves
 * where nothing is refused, so a bare await is already an assertion.
 */
import { createServer } from 'node:http';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, onTestFinished, test } from 'vitest';
import { ClusterClients } from '../client/ClusterClients.ts';
import { Kubeconfig } from '../kubeconfig/Kubeconfig.ts';
import { FieldCheck } from './FieldCheck.ts';

/**
 * `Shop` reaches `Spec` through a `$ref`, so the check has to follow references. `labels` takes
 * names of any kind, `rooms` describes its entries.
 */
const definitions = {
  Shop: {
    properties: {
      apiVersion: {},
      kind: {},
      metadata: { type: 'object' },
      spec: { $ref: '#/definitions/Spec' },
    },
    'x-kubernetes-group-version-kind': [{ group: 'example', version: 'v1', kind: 'Shop' }],
  },
  Spec: {
    properties: {
      labels: { additionalProperties: { type: 'string' } },
      rooms: { items: { properties: { name: {} } } },
    },
  },
};

async function start(minor: string, forbidden: readonly string[] = []) {
  const answers = new Map([
    ['/version', { minor }],
    ['/openapi/v2', { definitions }],
  ]);
  const server = createServer(({ url = '' }, response) => {
    // The status makes this an answer of the cluster, which FieldCheck forgives; an error without
    // one would be thrown.
    if (forbidden.includes(url)) response.statusCode = 403;
    response.end(JSON.stringify(answers.get(url)));
  });
  const clients = new ClusterClients({ getEnvironment: () => ({}) });
  onTestFinished(() => clients.dispose());
  const cluster = { server: `http://localhost:${await listen(server)}` };
  const content = {
    clusters: [{ name: 'c', cluster }],
    users: [{ name: 'u', user: {} }],
    contexts: [{ name: 'x', context: { cluster: 'c', user: 'u' } }],
    'current-context': 'x',
  };
  const check = new FieldCheck(clients.forUser(Kubeconfig.from(content, '/')));
  return (spec: object, kind = 'Shop') =>
    check.check({ apiVersion: 'example/v1', kind, metadata: { name: 'a' }, spec });
}

test('where the cluster passes over unknown fields, they are refused here', async () => {
  // The plus sign doesn't matter: parseInt reads 24, which is below 25.
  const check = await start('24+');
  await check({ labels: { any: 'x' }, rooms: [{ name: 'a' }] });
  // No definition has this kind, so there is nothing to measure `room` against.
  await check({ room: [] }, 'Unknown');
  await expect(check({ room: [], rooms: [{ name: 'a' }, { nam: 'b' }] })).rejects.toThrow(
    'Shop has no field "spec.room" or "spec.rooms[1].nam".',
  );
});

test('newer clusters are left to it themselves', async () => {
  const check = await start('25');
  // The same field is refused at version 24.
  await check({ room: [] });
});

test.each(['/version', '/openapi/v2'])('who may not read %s applies without the check', async path => {
  const check = await start('24', [path]);
  await check({ room: [] });
});
