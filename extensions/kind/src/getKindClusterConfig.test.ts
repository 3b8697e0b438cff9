/*
 * Compares the generated YAML once as exact text, then reads it back for names that YAML could
 * take for something else.
 */
import { expect, test } from 'vitest';
import { parse } from 'yaml';
import { getKindClusterConfig } from './getKindClusterConfig.ts';

test('has one node, which serves web pages', () => {
  expect(getKindClusterConfig('demo', 9091, 9444, 'image:tag')).toBe(`kind: Cluster
apiVersion: kind.x-k8s.io/v1alpha4
name: demo
nodes:
- role: control-plane
  image: image:tag
  kubeadmConfigPatches:
  - |
    kind: InitConfiguration
    nodeRegistration:
      kubeletExtraArgs:
        node-labels: "ingress-ready=true"
  extraPortMappings:
  - containerPort: 80
    hostPort: 9091
    protocol: TCP
  - containerPort: 443
    hostPort: 9444
    protocol: TCP
`);
});

// Unquoted, 123 is a number, `yes` and `1_000` are a boolean and a number in YAML 1.1 only, and
// the last name would add a key.
test.each(['123', 'yes', '1_000', 'a: b', 'a #b', 'a\nrole: worker'])(
  'takes %j for a name, and for nothing else',
  name => {
    const config = getKindClusterConfig(name, 9090, 9443);
    for (const version of ['1.1', '1.2'] as const) expect(parse(config, { version })).toMatchObject({ name });
    expect(config).not.toContain('image');
  },
);
