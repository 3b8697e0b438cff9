/** Asks extensions for statuses. One that fails counts as unknown, and is reported once for as long as it does. */
export class StatusReader {
  readonly #failing = new WeakSet<object>();

  read<Status extends string>(source: { status(): Status | undefined }): Status | 'unknown' {
    try {
      const status = source.status() ?? 'unknown';
      // Such as a promise, which couldn't even be sent to the page.
      if (typeof status !== 'string') throw new TypeError(`A status must be a text, not ${typeof status}`);
      this.#failing.delete(source);
      return status;
    } catch (error: unknown) {
      if (!this.#failing.has(source)) console.error('Unable to read a status', error);
      this.#failing.add(source);
      return 'unknown';
    }
  }
}
