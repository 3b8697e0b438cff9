import { execFile } from 'node:child_process';
import { X509Certificate } from 'node:crypto';
import { promisify } from 'node:util';

const SCRIPT = `
  const { getCACertificates } = require('node:tls');
  console.log(JSON.stringify(['system', 'bundled', 'extra'].flatMap(type => getCACertificates(type))));`;

/**
 * The authorities that this system trusts by now. A process reads the system's list only once, so another one does it. One that
 * comes from several places is written in several ways.
 */
export async function readTrustedCertificates(): Promise<string[]> {
  const { stdout } = await promisify(execFile)(process.execPath, ['--eval', SCRIPT], {
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
    maxBuffer: Infinity,
  });
  const certificates: string[] = JSON.parse(stdout);
  return certificates.map(pem => new X509Certificate(pem).toString());
}
