import https from 'node:https';
import type { AddressInfo } from 'node:net';
import { createCertificate } from '@velkor-desktop/testing/createCertificate';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, onTestFinished, test } from 'vitest';
import { Certificates } from './Certificates.ts';

test('requests trust the authorities of the system', async () => {
  const { key, cert, certPath } = await createCertificate(await createTemporaryFolder());
  const server = https.createServer({ key, cert }, (_, response) => response.end('trusted'));
  await new Promise<void>(resolve => server.listen(0, resolve));
  onTestFinished(() => void server.close());
  const url = `https://localhost:${(server.address() as AddressInfo).port}`;

  // Here the system keeps its authorities in the file that this variable names.
  process.env.SSL_CERT_FILE = certPath;
  await expect(fetch(url)).rejects.toThrow('fetch failed');
  const certificates = new Certificates();
  await certificates.init();
  const response = await fetch(url);
  await expect(response.text()).resolves.toBe('trusted');
  expect(certificates.getAllCertificates().length).toBeGreaterThan(1);
});
