/*
 * Checks how a filled-in form becomes the options for the engine. The tests go through `build`,
 * which makes a fresh form, lets a callback change it and hands it to the builder together with
 * the same image config the form was made from. No state passes between tests, so a case shows
 * just the effect of its own change. Ports, refused ranges, the image reference and the command
 * have tests of their own after the table of cases.
 */
import type { ContainerCreateOptions } from '@velkor-desktop/core-api/container-create-options';
import { expect, test } from 'vitest';
import { buildContainerCreateOptions } from './buildContainerCreateOptions.ts';
import { createRunForm, newDevice, newPortMapping, type RunForm } from './RunForm.ts';

const image = { id: 'sha256:123', engineId: 'docker.default', name: 'localhost:5000/web', tag: '1' };

function build(change: (form: RunForm) => void, ofImage = image, config = {}): ContainerCreateOptions {
  // The form starts without proposed ports, so the ports in a result are those that the callback
  // put there.
  const form = createRunForm(config, []);
  change(form);
  return buildContainerCreateOptions(form, ofImage, config);
}

test('an untouched form asks for nothing of its own', () => {
  // `toEqual` takes a key that is undefined for one that is absent. The builder also returns
  // `Devices`, `Dns`, `Cmd` and others as undefined here, which is why they aren't listed.
  expect(build(() => {})).toEqual({
    Image: 'localhost:5000/web:1',
    Env: [],
    EnvFiles: [],
    name: '',
    HostConfig: {
      Binds: [],
      AutoRemove: false,
      RestartPolicy: { Name: '' },
      PortBindings: {},
      SecurityOpt: [],
      Privileged: false,
      ReadonlyRootfs: false,
      CapAdd: [],
      CapDrop: [],
      NetworkMode: 'bridge',
    },
    ExposedPorts: {},
    Tty: true,
    OpenStdin: true,
    Secrets: [],
    SecretEnv: {},
  });
});

/**
 * Title, change to the form, and the part of the options that must result.
 */
const cases: [string, (form: RunForm) => void, ContainerCreateOptions][] = [
  [
    'variables need a name, not a value',
    ({ basic }) => {
      // The value keeps its own equals sign, and an empty value still makes an entry, `EMPTY=`.
      // The row without a key is dropped together with its value.
      basic.environmentVariables = [
        { key: 'A', value: 'b=c' },
        { key: '', value: 'lost' },
        { key: 'EMPTY', value: '' },
      ];
      basic.environmentFiles = ['/a.env', ''];
    },
    { Env: ['A=b=c', 'EMPTY='], EnvFiles: ['/a.env'] },
  ],
  [
    'mounts need both ends',
    ({ basic }) => {
      // Binds and volumes are written alike, as source and target with a colon between. The third
      // row has no target and must vanish.
      basic.volumeMounts = [
        { sourceType: 'bind', source: '/a', target: '/b' },
        { sourceType: 'volume', source: 'data', target: '/data' },
        { sourceType: 'bind', source: '/c', target: '' },
      ];
    },
    { HostConfig: { Binds: ['/a:/b', 'data:/data'] } },
  ],
  [
    'only the policy that counts retries has a number of them',
    ({ advanced }) =>
      Object.assign(advanced, { restartPolicyName: 'on-failure', restartPolicyMaxRetryCount: 3 }),
    { HostConfig: { RestartPolicy: { Name: 'on-failure', MaximumRetryCount: 3 } } },
  ],
  [
    'a device may have its path and its permissions by default',
    ({ advanced }) => {
      // The first row names no other path, so the host's path serves for both ends. In the second,
      // read and mknod without write give `rm`. The last row has no host and is left out.
      advanced.devices = [
        { ...newDevice(), host: '/dev/fuse' },
        { host: '/dev/sda', container: '/dev/disk', read: true, write: false, mknod: true },
        newDevice(),
      ];
    },
    {
      HostConfig: {
        Devices: [
          { PathOnHost: '/dev/fuse', PathInContainer: '/dev/fuse', CgroupPermissions: 'rwm' },
          { PathOnHost: '/dev/sda', PathInContainer: '/dev/disk', CgroupPermissions: 'rm' },
        ],
      },
    },
  ],
  [
    'a network is given by its id',
    ({ networking }) =>
      Object.assign(networking, { networkingMode: 'choice-network', networkingModeUserNetwork: 'n1' }),
    { HostConfig: { NetworkMode: 'n1' } },
  ],
  [
    'secrets are mounted or become variables',
    ({ basic }) => {
      // A mounted secret keeps its name as `Source`. For a variable the order turns round: the
      // target is the key and the secret's name the value.
      basic.secretMappings = [
        { name: 'db-config', target: '/etc/db.conf', type: 'mount' },
        { name: 'settings', target: 'SETTINGS', type: 'env' },
      ];
    },
    { Secrets: [{ Source: 'db-config', Target: '/etc/db.conf' }], SecretEnv: { SETTINGS: 'settings' } },
  ],
  [
    'a command of blanks is none',
    ({ basic }) => Object.assign(basic, { command: '  ', entrypoint: 'sh -c "a b"' }),
    { Cmd: undefined, Entrypoint: ['sh', '-c', 'a b'] },
  ],
];

// `toMatchObject` ignores keys that a case doesn't mention, but compares arrays at full length, so
// a row that should have been dropped makes the case fail.
test.each(cases)('%s', (_, change, options) => {
  expect(build(change)).toMatchObject(options);
});

// Rows of container port and host port, then the expected bindings in short form, then the exposed
// ports in the order of text, where 443 comes before 80. A port without a host port is exposed but
// not bound, and a range that runs backwards gives nothing.
test.each([
  [
    [
      ['80/tcp', '9000'],
      ['443/tcp', ''],
    ],
    { '80/tcp': '9000' },
    ['443/tcp', '80/tcp'],
  ],
  [
    [
      ['8080', '8080'],
      ['8080', '9090'],
    ],
    { '8080': '9090' },
    ['8080'],
  ],
  [[['5000-5001/tcp', '9000-9001']], { '5000': '9000', '5001': '9001' }, ['5000', '5001']],
  [[['5000-5001/udp', '9000-9001']], { '5000/udp': '9000', '5001/udp': '9001' }, ['5000/udp', '5001/udp']],
  [[['5001-5000', '9001-9000']], {}, []],
])('the ports %j are published', (mappings, published, exposed) => {
  const { HostConfig, ExposedPorts } = build(({ basic }) => {
    basic.containerPortMapping = mappings.map(([container, host]) => newPortMapping(container, host));
  });
  // Brings the short form to the engine's shape: `'80/tcp': '9000'` becomes `'80/tcp': [{
  // HostPort: '9000' }]`.
  expect(HostConfig?.PortBindings).toEqual(
    Object.fromEntries(Object.entries(published).map(([port, HostPort]) => [port, [{ HostPort }]])),
  );
  expect(Object.keys(ExposedPorts ?? {}).sort()).toEqual(exposed);
});

test("in another container's network the image's ports stay unnamed: the engine would refuse them", () => {
  const { HostConfig, ExposedPorts } = build(({ basic, networking }) => {
    basic.containerPortMapping = [newPortMapping('80/tcp', '9000')];
    Object.assign(networking, { networkingMode: 'choice-container', networkingModeUserContainer: 'c1' });
  });
  expect(HostConfig?.NetworkMode).toBe('container:c1');
  expect([HostConfig?.PortBindings, ExposedPorts]).toEqual([{}, {}]);
});

// The container's side is read first, so the last case complains of `80` although the host's range
// is sound. In the second case the two blanks after "range" enclose the empty host port.
test.each([
  [
    '8080-8085/tcp',
    '9000-9001',
    'host and container port ranges (9000-9001:8080-8085/tcp) have different lengths: 2 vs 6',
  ],
  ['8080-8085/tcp', '', 'range  is not valid. Must be in format <port>-<port> (e.g 8080-8085)'],
  ['80', '9000-9001', 'range 80 is not valid. Must be in format <port>-<port> (e.g 8080-8085)'],
])('the port %s has no counterpart in "%s"', (container, host, message) => {
  const mapPort = ({ basic }: RunForm) => basic.containerPortMapping.push(newPortMapping(container, host));
  expect(() => build(mapPort)).toThrow(message);
});

// Either condition must be enough: an empty tag rules out a reference in the first row, while in
// the second the tag is filled and the name alone decides.
test.each([
  ['<none>', ''],
  ['<none>', '<none>'],
])('an image with the name %s and the tag "%s" is run by its id', (name, tag) => {
  expect(build(() => {}, { ...image, name, tag }).Image).toBe(image.id);
});

test('a command that the user leaves alone stays just as the image has it', () => {
  // The empty last argument would be lost if the text were split again, so this passes only while
  // the image's own array is handed back.
  const Cmd = ['sh', '-c', 'echo "$HOME sweet home"', ''];
  expect(build(() => {}, image, { Cmd }).Cmd).toEqual(Cmd);
});
