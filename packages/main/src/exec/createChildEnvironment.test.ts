/*
 * Checks how the host's variables, the caller's and the proxy are merged for a child process, on a
 * made-up host for each platform.
 */
import { expect, test } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { createChildEnvironment } from './createChildEnvironment.ts';

/**
 * Ends with a semicolon, as the path that was there before follows directly.
 */
const engineOnWindows = 'C:\\Users\\me\\AppData\\Local\\Programs\\Velkor;c:\\Program Files\\Marbeck\\Velkor;';
const engineOnMac = '/opt/velkor/bin:/usr/local/bin:/opt/homebrew/bin:/opt/local/bin';

// On Windows the caller's `PATH` replaces the value of `Path` and keeps the known spelling; on
// Linux they are two variables.
test.each([
  ['win32', { Path: 'C:\\Windows' }, {}, { Path: `${engineOnWindows}C:\\Windows` }],
  ['win32', { Path: 'C:\\Windows' }, { PATH: 'D:\\Tools' }, { Path: `${engineOnWindows}D:\\Tools` }],
  ['darwin', { PATH: '/usr/bin' }, {}, { PATH: `${engineOnMac}:/usr/bin` }],
  ['darwin', {}, {}, { PATH: engineOnMac }],
  ['linux', { PATH: '/usr/bin' }, { Path: 'other' }, { PATH: '/usr/bin', Path: 'other' }],
] as const)("on %s, %j and the caller's %j give %j", (platform, env, added, expected) => {
  const host = createTestHost({ platform, env, homeFolder: 'C:\\Users\\me' });
  expect(createChildEnvironment(host, added)).toEqual(expected);
});

// `192.168.*.*` has two known parts of 8 bits each, hence `/16`. A star in the middle can't be
// written so and stays.
test.each([
  ['*.corp;10.0.0.1;<local>', '*.corp,10.0.0.1,<local>'],
  ['*.example.com, 192.168.*.*', '*.example.com,192.168.0.0/16'],
  ['10.*;192.168.1.*;*;1.*.2.3', '10.0.0.0/8,192.168.1.0/24,*,1.*.2.3'],
])('programs can read which hosts are reached without a proxy: %s', (noProxy, expected) => {
  const proxy = { httpProxy: 'http://proxy', noProxy };
  expect(createChildEnvironment(createTestHost({ env: {} }), {}, proxy)).toEqual({
    HTTP_PROXY: 'http://proxy',
    NO_PROXY: expected,
  });
});
