import { failureOf } from '@velkor-desktop/core-api/bridge/envelope';
import type { OperationKey, OperationLogCallback } from '@velkor-desktop/core-api/bridge/operationLog';
import type { ConfigurationScopeName } from '@velkor-desktop/core-api/configuration';
import type {
  ConnectionParameters,
  ProviderConnectionInfo,
} from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo } from '@velkor-desktop/core-api/provider-info';
import type { Terminal } from '@xterm/xterm';
import { TerminalFeed } from '../../terminal/TerminalFeed.ts';
import {
  detachOperationLog,
  type OperationLogHandler,
  reattachOperationLog,
  relayOperationLog,
  removeOperationLog,
  startOperationLog,
} from './OperationLogRelay.ts';
import { logColors, writeToTerminal } from './writeToTerminal.ts';

/** What a form for a connection is there for. */
export interface ConnectionFormPurpose {
  provider: ProviderInfo;
  /** Of the settings that are the form's fields. */
  propertyScope: ConfigurationScopeName;
  /** The connection that is changed; nothing when one is created. */
  connection?: ProviderConnectionInfo;
  run: (
    internalId: string,
    parameters: ConnectionParameters,
    key: OperationKey,
    callback: OperationLogCallback,
    tokenId: number,
    taskId: number,
  ) => Promise<void>;
}

const CANCELLED = 'Action cancelled. See logs for more details';

const unheard: OperationLogHandler = { log: () => {}, warn: () => {}, error: () => {}, onEnd: () => {} };

/** One creation or change of a connection. It goes on, and keeps its log, when its form has gone. */
export class ConnectionOperation {
  isRunning = $state(true);
  isSuccessful = $state(false);
  error = $state('');
  /** While it can be cancelled. */
  tokenId = $state<number>();
  isLogShown = $state(false);

  readonly #key = startOperationLog(unheard);
  #isCancelled = false;
  #hasLoggedError = false;

  constructor(
    /** The page's number for the form, which leads back to it. */
    readonly taskId: number,
    readonly purpose: ConnectionFormPurpose,
    readonly formData: ConnectionParameters,
  ) {}

  /** Resolves however it ends. */
  async run(): Promise<void> {
    const { provider, run } = this.purpose;
    const relay: OperationLogCallback = (key, level, values) => {
      this.#hasLoggedError ||= level === 'error';
      relayOperationLog(key, level, values);
    };
    try {
      const tokenId = await window.getCancellableTokenSource();
      this.tokenId = tokenId;
      await run(provider.internalId, this.formData, this.#key, relay, tokenId, this.taskId);
    } catch (error: unknown) {
      const { message } = failureOf(error);
      this.#isCancelled ||= message.includes('Execution cancelled');
      this.error = message;
    }
    this.tokenId = undefined;
    this.isRunning = false;
    if (this.#isCancelled) this.error = CANCELLED;
    this.isSuccessful = !this.error && !this.#hasLoggedError;
    if (this.isSuccessful) window.dispatchEvent(new CustomEvent('provider-lifecycle-change'));
    // What went wrong then stands there alone.
    else if (!this.error) this.isLogShown = true;
  }

  async cancel(): Promise<void> {
    const { tokenId } = this;
    if (tokenId === undefined) return;
    this.tokenId = undefined;
    this.#isCancelled = true;
    await window.cancelToken(tokenId);
  }

  /** Shows the log in the terminal, from its beginning, until the returned function is called. */
  showLog(terminal: Terminal): () => void {
    const feed = new TerminalFeed(terminal);
    const writer = (color: string) => (values: unknown[]) => writeToTerminal(feed, values, color);
    reattachOperationLog(this.#key, {
      log: writer(logColors.log),
      warn: writer(logColors.warn),
      error: writer(logColors.error),
      onEnd: () => {},
    });
    return () => detachOperationLog(this.#key);
  }

  forget(): void {
    removeOperationLog(this.#key);
  }
}
