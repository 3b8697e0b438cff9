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

const macProxies = (settings: string[], adapter: string[]) =>
  [
    '<dictionary> {',
    '  ExceptionsList : <array> {',
    ...['*.local', '169.254/16', '10/8', 'fe80::/10'].map(
      (exception, index) => `    ${index} : ${exception}`,
    ),
    '  }',
    ...settings.map(line => `  ${line}`),
    '  __SCOPED__ : <dictionary> {',
    '    en7 : <dictionary> {',
    '      ExceptionsList : <array> {',
    '        0 : *.adapter',
    '      }',
    ...adapter.map(line => `      ${line}`),
    '    }',
    '  }',
    '}',
    '',
  ].join('\n');

const macExceptions = 'local,169.254.0.0/16,10.0.0.0/8,fe80::/10';

const macProxy = (kind: string, server: string, port = 3128, enabled = 1) => [
  `${kind}Enable : ${enabled}`,
  `${kind}Port : ${port}`,
  `${kind}Proxy : ${server}`,
];

test.each([
  [
    'one for each, with a login in the keychain',
    [...macProxy('HTTP', 'a'), 'HTTPUser : ada', ...macProxy('HTTPS', 'b', 0)],
    { httpProxy: 'http://a:3128', httpsProxy: 'http://b' },
  ],
  [
    'one that is switched off',
    [...macProxy('HTTP', 'a', 80, 0), ...macProxy('HTTPS', 'b')],
    { httpsProxy: 'http://b:3128' },
  ],
  ['none, but one for other protocols', macProxy('SOCKS', 'c'), {}],
  ['none for names without a dot', ['ExcludeSimpleHostnames : 1'], { noProxy: `${macExceptions},<local>` }],
])('macOS, where the network in use has %s: no other counts', async (_, settings, expected) => {
  const adapter = [...macProxy('HTTP', 'adapter'), ...macProxy('HTTPS', 'adapter')];
  const run = answering({ '--proxy': macProxies(settings, adapter) });
  await expect(getSystemProxySettings(createTestHost({ platform: 'darwin' }), run)).resolves.toEqual({
    noProxy: macExceptions,
    ...expected,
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
