/*
 * Holds the state of a form for Kubernetes YAML and runs the play. `play` asks for a cancel token,
 * hands source, engine and options to `window.playKube` and then sets either `summary` or `error`.
 * `cancel` works through the token kept meanwhile, so a play that rejects because of it ends up in
 * `error`.
 */
import type { KubePlaySource } from '@velkor-desktop/core-api/kube-play';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import { describeReport, type KubePlaySummary } from './describeReport.ts';

/** Has an engine make what Kubernetes YAML describes. */
export class KubePlay {
  /** Where the YAML comes from: a file, or what the user types. */
  type = $state<KubePlaySource['type']>('path');
  filePath = $state('');
  content = $state('');
  connection = $state.raw<ProviderContainerConnectionInfo>();
  build = $state(false);
  replace = $state(false);
  isRunning = $state(false);
  error = $state('');
  /** There once a play has succeeded. */
  summary = $state.raw<KubePlaySummary>();
  /**
   * An empty path or text blocks as much as a missing engine does; only the source chosen by
   * `type` counts.
   */
  readonly isBlocked = $derived(!this.connection || !this.#source.value);
  #tokenId: number | undefined;

  constructor(content: string) {
    this.content = content;
    if (content) this.type = 'content';
  }

  get #source(): KubePlaySource {
    return { type: this.type, value: this.type === 'path' ? this.filePath : this.content };
  }

  async play(): Promise<void> {
    if (!this.connection) return;
    // Read before the first `await`, so an option changed while the token is on its way doesn't
    // reach this play.
    const { build, replace } = this;
    const { name, endpoint } = this.connection;
    this.isRunning = true;
    this.error = '';
    try {
      const cancellableTokenId = await window.getCancellableTokenSource();
      this.#tokenId = cancellableTokenId;
      const options = { build, replace, cancellableTokenId };
      this.summary = describeReport(await window.playKube(this.#source, { name, endpoint }, options));
    } catch (error: unknown) {
      console.error('error playing kube file', error);
      this.error = messageOf(error);
    } finally {
      this.#tokenId = undefined;
      this.isRunning = false;
    }
  }

  async cancel(): Promise<void> {
    // Compared with `undefined`, so that an id of 0 would count too.
    if (this.#tokenId !== undefined) await window.cancelToken(this.#tokenId);
  }
}
