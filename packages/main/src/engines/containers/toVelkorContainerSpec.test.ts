/*
 * These tests fix how Docker's creation options are turned into a Velkor container spec: one broad
 * example of options and mounts, one of malformed ports, and one of an option that has to stop the
 * creation. The function is called directly, with no engine behind it. Malformed ports only cause
 * a warning, while a lost protection throws.
 */
import { expect, test, vi } from 'vitest';
import { toVelkorContainerSpec } from './toVelkorContainerSpec.ts';

test('what Docker’s options say keeps its meaning', () => {
  // The value of A holds a second equals sign, so an entry may be split only at its first one. The
  // last bind has no colon and must yield no mount.
  const spec = toVelkorContainerSpec({
    Entrypoint: 'run',
    Env: ['A=1=2', 'B=', 'none', '=x'],
    HostConfig: {
      PortBindings: { '53/udp': [{ HostPort: '53', HostIp: '127.0.0.1' }], '80/tcp': [{ HostPort: '' }] },
      Mounts: [
        { Type: 'volume', Source: 'data', Target: '/data', ReadOnly: true },
        { Type: 'bind', Source: '/a', Target: '/b', Mode: 'Z' },
      ],
      Binds: ['cache:/cache', '/a:/b', '/a:/b:ro,Z,shared', 'C:\\a:/b', 'nothing'],
      SecurityOpt: ['label=type:t', 'label=level:l', 'seccomp= /profile ', 'default'],
    },
  });
  // This is what a plain bind of /a to /b becomes; the expected mounts below override only what
  // differs from it.
  const bind = {
    Type: 'bind',
    Source: '/a',
    Destination: '/b',
    Propagation: 'rprivate',
    RW: true,
    Options: ['rbind'],
  };
  expect(spec).toMatchObject({
    entrypoint: ['run'],
    env: { A: '1=2', B: '' },
    portmappings: [
      { container_port: 53, host_port: 53, host_ip: '127.0.0.1', protocol: 'udp' },
      { container_port: 80, host_port: undefined, host_ip: undefined, protocol: 'tcp' },
    ],
    mounts: [
      { ...bind, Propagation: '', Options: ['Z'] },
      bind,
      { ...bind, RW: false, Propagation: 'shared', Options: ['rbind', 'ro', 'Z'] },
      { ...bind, Source: 'C:\\a' },
    ],
    volumes: [
      { Name: 'data', Dest: '/data', Options: ['ro'] },
      { Name: 'cache', Dest: '/cache', Options: [] },
    ],
    selinux_opts: ['type:t', 'level:l'],
    seccomp_profile_path: '/profile',
    seccomp_policy: 'default',
  });
  // toMatchObject lets additional keys pass, so only this strict comparison shows that "none" and
  // "=x" left no entry behind.
  expect(spec.env).toEqual({ A: '1=2', B: '' });
});

test('ports that aren’t numbers are left out with a warning', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const PortBindings = { 'http/tcp': [{ HostPort: '80' }], '80/tcp': [{ HostPort: '8x' }], '081/tcp': [] };
  // With no valid port left, the field is undefined and not an empty list. "081/tcp" is refused
  // although its digits would parse as 81.
  expect(toVelkorContainerSpec({ name: 'web', HostConfig: { PortBindings } }).portmappings).toBeUndefined();
  expect(warn.mock.calls.flat()).toEqual([
    'Skipping invalid port binding "http/tcp" for container web',
    'Skipping invalid host port "8x" in port binding "80/tcp" for container web',
    'Skipping invalid port binding "081/tcp" for container web',
  ]);
  warn.mockRestore();
});

test('a protection that would be lost is refused by the image where the container has no name', () => {
  const HostConfig = { SecurityOpt: ['no-new-privileges'] };
  // The form for running an image leaves it empty.
  const create = () => toVelkorContainerSpec({ name: '', Image: 'busybox', HostConfig });
  expect(create).toThrow('Container of busybox can\'t have the security option "no-new-privileges"');
});
