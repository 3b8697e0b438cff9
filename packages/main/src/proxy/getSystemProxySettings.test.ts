import { expect, test, vi } from 'vitest';
import { createTestHost } from '../testing/createTestHost.ts';
import { getSystemProxySettings } from './getSystemProxySettings.ts';

/** Answers the system's programs by their last arguments. */
const answering = (answers: Record<string, string>) => async (_program: string, args: string[]) => {
  const answer = Object.entries(answers).find(([question]) => args.join(' ').endsWith(question));
  if (!answer) throw new Error(`No answer to ${args.join(' ')}`);
  return { stdout: answer[1] };
};

test.each([
  [
    { HTTP_PROXY: 'http://a:1', NO_PROXY: 'local' },
    { httpProxy: 'http://a:1', noProxy: 'local' },
  ],
  [{ http_proxy: 'http://a:1' }, undefined],
])('Linux: %j', async (env, expected) => {
  const host = createTestHost({ env });
  await expect(getSystemProxySettings(host, answering({}))).resolves.toEqual(expected);
});

const registry = (enabled: string, server: string) =>
  [
    '',
    'HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings',
    `    ProxyEnable    REG_DWORD    ${enabled}`,
    '    ProxyOverride    REG_SZ    *.corp;<local>',
    `    ProxyServer    REG_SZ    ${server}`,
    '',
  ].join('\r\n');

test.each([
  ['one address', '0x1', 'a:1', { httpProxy: 'http://a:1', httpsProxy: 'http://a:1' }],
  [
    'one for each',
    '0x1',
    'http=a:1;ftp=c:3;https=b:2;',
    { httpProxy: 'http://a:1', httpsProxy: 'http://b:2' },
  ],
  ['switched off', '0x0', 'a:1', undefined],
])('Windows: %s', async (_, enabled, server, expected) => {
  const run = answering({ 'Internet Settings': registry(enabled, server) });
  const settings = await getSystemProxySettings(createTestHost({ platform: 'win32' }), run);
  expect(settings).toEqual(expected && { ...expected, noProxy: '*.corp;<local>' });
});

test('macOS: the first service that has a setting gives it', async () => {
  const run = answering({
    '-listallnetworkservices': 'An asterisk (*) denotes that a service is disabled.\n*Off\nWi-Fi\nUSB LAN\n',
    '-getwebproxy Wi-Fi': 'Enabled: No\nServer: old\nPort: 80\n',
    '-getsecurewebproxy Wi-Fi': 'Enabled: Yes\nServer: secure\nPort: 0\n',
    '-getproxybypassdomains Wi-Fi': "There aren't any bypass domains set on Wi-Fi.\n",
    '-getwebproxy USB LAN': 'Enabled: Yes\nServer: plain\nPort: 3128\nAuthenticated Proxy Enabled: 0\n',
    '-getproxybypassdomains USB LAN': '*.local\n169.254/16\n',
  });
  const settings = await getSystemProxySettings(createTestHost({ platform: 'darwin' }), run);
  expect(settings).toEqual({
    httpProxy: 'http://plain:3128',
    httpsProxy: 'http://secure',
    noProxy: 'local,169.254/16',
  });
});

test.each(['win32', 'darwin'] as const)('a system that does not answer (%s) has no proxy', async platform => {
  const warnings = vi.spyOn(console, 'warn').mockReturnValue();
  await expect(getSystemProxySettings(createTestHost({ platform }), answering({}))).resolves.toBeUndefined();
  expect(warnings).toHaveBeenCalledOnce();
  warnings.mockRestore();
});

test('a system that nobody knows fails', async () => {
  const host = createTestHost({ platform: 'aix' });
  await expect(getSystemProxySettings(host, answering({}))).rejects.toThrow('Unsupported environment');
});
