import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { ContextValues } from '@velkor-desktop/core-api/context-values';
import { inject, injectable } from 'inversify';

/** The values that when-clauses ask for. The page keeps up with them through events. */
@injectable()
export class ContextRegistry extends ContextValues {
  constructor(@inject(ApiSenderType) private readonly apiSender: ApiSender) {
    super();
  }

  override setValue(key: string, value: unknown): boolean {
    const changed = super.setValue(key, value);
    if (changed) this.apiSender.send('context-value-updated', { key, value });
    return changed;
  }

  /** Silently for a caller that lets the page know in its own way. */
  override removeValue(key: string, silent = false): boolean {
    const removed = super.removeValue(key);
    if (removed && !silent) this.apiSender.send('context-key-removed', { key });
    return removed;
  }
}
