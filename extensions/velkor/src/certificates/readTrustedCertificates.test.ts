/*
 * Checks that the authorities are read afresh, though this process has already read its own list.
 */
import { X509Certificate } from 'node:crypto';
import { getCACertificates } from 'node:tls';
import { createCertificate } from '@velkor-desktop/testing/createCertificate';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test, vi } from 'vitest';
import { readTrustedCertificates } from './readTrustedCertificates.ts';

test('an authority counts that was installed while the application runs', async () => {
  // Makes this process keep the system's list from before the new authority, so reading it here
  // again would miss it.
  getCACertificates('system');
  const { cert, certPath } = await createCertificate(await createTemporaryFolder());
  // Here the system keeps its authorities in the file that this variable names.
  vi.stubEnv('SSL_CERT_FILE', certPath);
  const trusted = await readTrustedCertificates();
  vi.unstubAllEnvs();
  expect(trusted).toContain(new X509Certificate(cert).toString());
  // The bundled authorities are in the list, too.
  expect(trusted.length).toBeGreaterThan(1);
});
