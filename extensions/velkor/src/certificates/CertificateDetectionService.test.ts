/*
 * Runs the detection over a temporary folder laid out like a certificate store and compares the
 * usage event that the fake API has caught.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { env } from '@velkor-desktop/api/testing/module';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { CertificateDetectionService } from './CertificateDetectionService.ts';

test('counts the certificates and keys that people keep for registries, and nothing else', async () => {
  const folder = await createTemporaryFolder();
  // Three files count: the .crt, the .CERT and the .key. The others miss by the ending .pem, by a
  // bare .crt that has no extension, by lying too deep or too high, or by a folder name that
  // begins with an underscore.
  const files = [
    ...['registry.example.com/ca.crt', 'localhost:5000/client.CERT', 'localhost:5000/client.key'],
    ...['localhost:5000/ca.pem', 'localhost:5000/.crt', 'localhost:5000/deeper/ca.crt'],
    ...['ca.crt', '_hidden/ca.crt'],
  ];
  for (const file of files) {
    await mkdir(dirname(join(folder, file)), { recursive: true });
    await writeFile(join(folder, file), '');
  }
  const { telemetry } = startFakeApi();
  // A missing folder is passed over in silence. A file in place of a folder is readable but can't
  // be listed, which gives the one ENOTDIR.
  const certDirectories = [folder, join(folder, 'missing'), join(folder, 'ca.crt')];
  const logger = env.createTelemetryLogger();
  await new CertificateDetectionService(logger, { certDirectories }).detectCustomCertificates();
  // With telemetry off nothing is sent, so the list below has one event and not two.
  await new CertificateDetectionService(logger, { enableTelemetry: false }).detectCustomCertificates();
  expect(telemetry).toMatchObject([
    {
      event: 'custom_certs',
      data: {
        using_custom_certificates: true,
        certificate_count: 3,
        is_linux: true,
        errors: 'ENOTDIR',
      },
    },
  ]);
});
