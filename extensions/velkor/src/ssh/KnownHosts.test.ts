import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { KnownHosts } from './KnownHosts.ts';

const key = (text: string): string => Buffer.from(text).toString('base64');

const FILE = `# mine
one.example.com,10.0.0.1 ssh-ed25519 ${key('one')} me@home
one.example.com ssh-rsa ${key('one, RSA')}
[one.example.com]:2222 ssh-ed25519 ${key('other port')}
*.lab,!bad.lab ssh-ed25519 ${key('lab')}
@revoked * ssh-ed25519 ${key('stolen')}
stolen.example.com ssh-ed25519 ${key('stolen')}
@cert-authority * ssh-ed25519 ${key('authority')}
`;

const SYSTEM_FILE = `company.example.com ssh-ed25519 ${key('company')}
`;

test.each([
  ['One.example.com', 22, 'one', undefined],
  ['10.0.0.1', 22, 'one', undefined],
  ['one.example.com', 22, 'one, RSA', undefined],
  ['one.example.com', 22, 'another', 'shows another key'],
  ['one.example.com', 2222, 'other port', undefined],
  ['one.example.com', 2222, 'one', 'shows another key'],
  ['one.example.com', 2223, 'one', undefined],
  ['oneXexample.com', 22, 'one', "isn't in"],
  ['a.lab', 22, 'lab', undefined],
  ['bad.lab', 22, 'lab', "isn't in"],
  ['stolen.example.com', 22, 'stolen', 'revoked'],
  ['company.example.com', 22, 'company', undefined],
  ['company.example.com', 22, 'another', 'ssh_known_hosts'],
  ['new.example.com', 22, 'authority', "isn't in"],
])('%s:%i with the key "%s": %s', async (host, port, shown, problem) => {
  const folder = await createTemporaryFolder();
  const [path, systemPath] = [join(folder, 'known_hosts'), join(folder, 'ssh_known_hosts')];
  await writeFile(path, FILE);
  await writeFile(systemPath, SYSTEM_FILE);
  const knownHosts = await KnownHosts.read(path, systemPath);
  const verify = (): void => knownHosts.verify(host, port, Buffer.from(shown));
  if (problem) expect(verify).toThrow(problem);
  else expect(verify).not.toThrow();
});

test('a file of the system that can’t be read is passed over', async () => {
  const folder = await createTemporaryFolder();
  const path = join(folder, 'known_hosts');
  await writeFile(path, FILE);
  // Root may read every file, but no folder as one.
  const knownHosts = await KnownHosts.read(path, folder);
  expect(() => knownHosts.verify('one.example.com', 22, Buffer.from('one'))).not.toThrow();
});
