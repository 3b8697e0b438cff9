import tls from 'node:tls';
import { Worker } from 'node:worker_threads';
import { injectable } from 'inversify';

/**
 * The authorities that TLS connections trust: those that come with Node.js and those of the operating system, where an
 * organisation installs its own.
 */
@injectable()
export class Certificates {
  #initialised: Promise<void> | undefined;

  /** Makes all connections that bring no list of their own trust the system's authorities too. */
  init(): Promise<void> {
    this.#initialised ??= this.#trustSystem();
    return this.#initialised;
  }

  async #trustSystem(): Promise<void> {
    try {
      const system = await readSystemCertificates();
      const known = tls.getCACertificates('default');
      const trusted = new Set([...known, ...system]);
      if (trusted.size > known.length) tls.setDefaultCACertificates([...trusted]);
    } catch (error: unknown) {
      console.error(
        "Unable to read the system's certificates. Only well-known authorities are trusted",
        error,
      );
    }
  }

  /** All trusted authorities, in PEM text. */
  getAllCertificates(): string[] {
    return tls.getCACertificates('default');
  }
}

/** Reads them in a thread of its own: it takes a while, during which nothing else would happen. */
function readSystemCertificates(): Promise<string[]> {
  const { promise, resolve, reject } = Promise.withResolvers<string[]>();
  const script = `
    const { parentPort } = require('node:worker_threads');
    parentPort.postMessage(require('node:tls').getCACertificates('system'));`;
  new Worker(script, { eval: true }).once('message', resolve).once('error', reject);
  return promise;
}
