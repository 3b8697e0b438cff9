import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import https from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, onTestFinished, test } from 'vitest';
import { createTemporaryFolder } from '../testing/createTemporaryFolder.ts';
import { Certificates } from './Certificates.ts';

test('requests trust the authorities of the system', async () => {
  const folder = await createTemporaryFolder();
  const [key, cert] = [join(folder, 'key.pem'), join(folder, 'cert.pem')];
  const request = ['req', '-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes'];
  const names = ['-subj', '/CN=localhost', '-addext', 'subjectAltName=DNS:localhost'];
  await promisify(execFile)('openssl', [...request, ...names, '-keyout', key, '-out', cert]);
  const server = https.createServer({ key: await readFile(key), cert: await readFile(cert) }, (_, response) =>
    response.end('trusted'),
  );
  await new Promise<void>(resolve => server.listen(0, resolve));
  onTestFinished(() => void server.close());
  const url = `https://localhost:${(server.address() as AddressInfo).port}`;

  // Here the system keeps its authorities in the file that this variable names.
  process.env.SSL_CERT_FILE = cert;
  await expect(fetch(url)).rejects.toThrow('fetch failed');
  const certificates = new Certificates();
  await certificates.init();
  const response = await fetch(url);
  await expect(response.text()).resolves.toBe('trusted');
  expect(certificates.getAllCertificates().length).toBeGreaterThan(1);
});
