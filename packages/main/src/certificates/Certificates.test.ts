/*
 * Checks with a local HTTPS server that, after init, an ordinary fetch accepts an authority it
 * refused before.
 */
import https from 'node:https';
import { createCertificate } from '@velkor-desktop/testing/createCertificate';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { listen } from '@velkor-desktop/testing/listen';
import { expect, test } from 'vitest';
import { Certificates } from './Certificates.ts';

test('requests trust the authorities of the system', async () => {
  const { key, cert, certPath } = await createCertificate(await createTemporaryFolder());
  const server = https.createServer({ key, cert }, (_, response) => response.end('trusted'));
  const url = `https://localhost:${await listen(server)}`;

  // Here the system keeps its authorities in the file that this variable names.
  process.env.SSL_CERT_FILE = certPath;
  // The failure comes first on purpose: without it, the later success could not be put down to
  // init.
  await expect(fetch(url)).rejects.toThrow('fetch failed');
  const certificates = new Certificates();
  await certificates.init();
  const response = await fetch(url);
  await expect(response.text()).resolves.toBe('trusted');
  // More than one shows that the added certificate joined the built-in authorities and didn't
  // replace them.
  expect(certificates.getAllCertificates().length).toBeGreaterThan(1);
});
