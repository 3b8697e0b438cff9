import {
  type CancellationToken,
  CancellationTokenSource,
} from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { injectable } from 'inversify';

/** Stands for all that were cancelled: the page cancels whatever it has followed, thousands in weeks. */
const cancelled = new CancellationTokenSource();
cancelled.dispose(true);

/** Gives token sources ids, by which the page cancels what it has started. */
@injectable()
export class CancellationTokenRegistry {
  readonly #sources = new Map<number, CancellationTokenSource>();

  createCancellationTokenSource(): number {
    const id = this.#sources.size + 1;
    this.#sources.set(id, new CancellationTokenSource());
    return id;
  }

  getCancellationTokenSource(id: number): CancellationTokenSource | undefined {
    return this.#sources.get(id);
  }

  /** What starts later with this id is cancelled as well. */
  cancel(id: number): void {
    const source = this.#sources.get(id);
    if (!source) return;
    this.#sources.set(id, cancelled);
    source.dispose(true);
  }

  /** The token of the source with this id, which the page may leave out. */
  getToken(id: number | undefined): CancellationToken | undefined {
    return id === undefined ? undefined : this.#sources.get(id)?.token;
  }

  hasCancellationTokenSource(id: number): boolean {
    return this.#sources.has(id);
  }
}
