import { createHash } from 'node:crypto';

/** Checks in pieces that a content is the one that a digest, such as `sha256:…`, names. */
export class DigestCheck {
  readonly #hash;
  readonly #expected;

  constructor(private readonly digest: string) {
    const [, algorithm, expected] = /^(sha256|sha512):([\da-f]+)$/.exec(digest) ?? [];
    if (!algorithm) throw new Error(`Unable to verify ${digest}: the digest is of an unknown kind`);
    this.#hash = createHash(algorithm);
    this.#expected = expected;
  }

  update(content: Uint8Array): this {
    this.#hash.update(content);
    return this;
  }

  /** Fails when what came was something else. */
  finish(): void {
    if (this.#hash.digest('hex') !== this.#expected) {
      throw new Error(`The registry sent something else than ${this.digest}`);
    }
  }
}
