import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';

/** Puts a certificate for `localhost`, which nobody has signed but itself, and its key into a folder. */
export async function createCertificate(
  folder: string,
): Promise<{ key: string; cert: string; certPath: string }> {
  const [keyPath, certPath] = [join(folder, 'key.pem'), join(folder, 'cert.pem')];
  const request = ['req', '-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes'];
  const names = ['-subj', '/CN=localhost', '-addext', 'subjectAltName=DNS:localhost'];
  await promisify(execFile)('openssl', [...request, ...names, '-keyout', keyPath, '-out', certPath]);
  return { key: await readFile(keyPath, 'utf-8'), cert: await readFile(certPath, 'utf-8'), certPath };
}
