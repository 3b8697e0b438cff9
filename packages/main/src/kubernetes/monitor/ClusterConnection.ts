import { setTimeout as delay } from 'node:timers/promises';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { TooLargeError } from '@velkor-desktop/system/SizeLimit';
import type { ClusterClient } from '../client/ClusterClient.ts';
import { ClusterError } from '../client/ClusterError.ts';
import { LOGIN_FAILED, LOGIN_UNANSWERED } from '../client/ClusterLogin.ts';
import { RetryPause } from './RetryPause.ts';

/** A cluster that is there, until the signal is aborted. */
export interface FoundCluster {
  client: ClusterClient;
  signal: AbortSignal;
}

export interface ClusterConnectionOptions {
  /** Fails while the kubeconfig lacks what leads to the cluster. */
  findClient: () => ClusterClient;
  /** What has to be done before a cluster that answers counts as connected. */
  begin: (cluster: FoundCluster) => Promise<void>;
  /** Whoever works with one that is lost waits for it. */
  isCurrent: boolean;
  /** How long a connected cluster may say nothing before it is asked whether it is still there, in milliseconds. */
  longestSilence?: number;
}

const PROBE_TIMEOUT = 5000;
const LONGEST_SILENCE = 30_000;
const UNAUTHORIZED = 401;
const FORBIDDEN = 403;
const NOT_FOUND = 404;

/** Looks whether a cluster is there, and for one that is lost again after pauses that grow. */
export class ClusterConnection {
  readonly #options: ClusterConnectionOptions;
  #client: ClusterClient | undefined;
  #loginNews: Disposable | undefined;
  #isChecking = false;
  #found: FoundCluster | undefined;
  #failure: unknown;
  /** Ends the last look, and what has followed from it. */
  #look = new AbortController();
  readonly #retry = new RetryPause(() => this.look());
  #isGivenUp = false;

  readonly #onDidChange = new EventEmitter();
  /** What can be read here is another. */
  readonly onDidChange = this.#onDidChange.event;
  readonly #onDidBreak = new EventEmitter<{ isElsewhere: boolean }>();
  /** What runs over it is to end. The next client may lead elsewhere. */
  readonly onDidBreak = this.#onDidBreak.event;
  readonly #onDidFail = new EventEmitter<unknown>();
  /** The cluster was looked for and not found, with the reason. */
  readonly onDidFail = this.#onDidFail.event;

  constructor(options: ClusterConnectionOptions) {
    this.#options = options;
  }

  get isChecking(): boolean {
    return this.#isChecking;
  }

  /** Nothing while it can't be reached. */
  get found(): FoundCluster | undefined {
    return this.#found;
  }

  /** Why the last look has failed. */
  get failure(): unknown {
    return this.#failure;
  }

  get loginPrompt(): string | undefined {
    return this.#client?.loginPrompt;
  }

  /**
   * Never fails.
   * @param isWanted whether the user wants it, who may be asked to log in again where the cluster has refused him
   */
  async look({ isWanted = false } = {}): Promise<void> {
    this.#look.abort();
    this.#look = new AbortController();
    const { signal } = this.#look;
    this.#retry.cancel();
    this.#isGivenUp = false;
    this.#isChecking = true;
    this.#onDidChange.fire();
    try {
      const found = { client: this.#connect(isWanted), signal };
      await probe(found);
      await this.#options.begin(found);
      this.#isChecking = false;
      this.#failure = undefined;
      this.#found = found;
      this.#retry.succeed();
      this.#onDidChange.fire();
      void this.#listen(found);
    } catch (error: unknown) {
      if (!signal.aborted) this.#fail(error);
    }
  }

  /** Another way to the cluster is tried at once. */
  update(): void {
    try {
      if (this.#options.findClient() === this.#client) return;
    } catch {
      // The look says what the kubeconfig lacks.
    }
    this.#retry.reset();
    void this.look();
  }

  /** The user wants to see the cluster, or somebody has logged in to it. */
  wake({ isWanted = false } = {}): void {
    const failure = this.#failure;
    // One that is gone would be asked at each page.
    const lacksLogin =
      isLoginFailure(failure) || (failure instanceof ClusterError && failure.status === UNAUTHORIZED);
    if (this.#isGivenUp || (lacksLogin && !this.#isChecking)) void this.look({ isWanted });
  }

  /** Goes on over new connections: those from before the computer slept may be dead, which is noticed only after a while. */
  renew(): void {
    // Lost as it is, it is looked for already.
    if (!this.#found) return;
    this.#break();
    void this.look();
  }

  /** Something that ran over it has failed. Without a login nothing else can go on for long. */
  report(error: unknown): void {
    if (isLoginFailure(error)) this.#fail(error);
    else this.#retry.plan({ isUrgent: this.#options.isCurrent });
  }

  dispose(): void {
    this.#look.abort();
    this.#retry.cancel();
    this.#loginNews?.dispose();
    this.#onDidChange.dispose();
    this.#onDidBreak.dispose();
    this.#onDidFail.dispose();
  }

  #connect(isWanted: boolean): ClusterClient {
    const former = this.#client;
    const client = this.#options.findClient();
    client.allowLogin({ isWanted });
    if (client === former) return client;
    this.#client = client;
    this.#loginNews?.dispose();
    this.#loginNews = Disposable.from(
      client.onDidChangeLoginPrompt(() => this.#onDidChange.fire()),
      client.onDidTryLogin(failure => {
        if (!failure) this.wake();
        // Logs and forwards wait for the next look to log in.
        else if (this.#found) this.#fail(failure);
      }),
    );
    if (former) this.#onDidBreak.fire({ isElsewhere: client.address !== former.address });
    return client;
  }

  /** A connection can die without a word, and a cluster in which nothing happens is silent, too. */
  async #listen(found: FoundCluster): Promise<void> {
    const { client, signal } = found;
    const { longestSilence = LONGEST_SILENCE } = this.#options;
    try {
      for (;;) {
        await delay(Math.max(longestSilence - client.silence, 0) + 1, undefined, { signal });
        if (client.silence >= longestSilence) await probe(found);
      }
    } catch (error: unknown) {
      if (signal.aborted) return;
      // Whatever it answers, it is there.
      if (error instanceof ClusterError && error.status !== undefined) return void this.#listen(found);
      if (!isLoginFailure(error)) this.#break();
      this.#fail(error);
    }
  }

  /** Logs wait on dead connections, too. */
  #break(): void {
    this.#onDidBreak.fire({ isElsewhere: false });
    this.#client?.disconnect();
  }

  #fail(error: unknown): void {
    const { isCurrent } = this.#options;
    const isLogin = isLoginFailure(error);
    const isUnanswered = isLogin && error.reason === LOGIN_UNANSWERED;
    this.#look.abort();
    // What goes on would soon ask for the next login.
    if (isUnanswered) this.#onDidBreak.fire({ isElsewhere: false });
    this.#onDidFail.fire(error);
    this.#isChecking = false;
    this.#found = undefined;
    this.#failure = error;
    this.#onDidChange.fire();
    // Each try can open a browser for the user to log in.
    this.#isGivenUp = isUnanswered || (isLogin && !isCurrent) || error instanceof TooLargeError;
    // Something else may have failed just before, and have planned one.
    if (this.#isGivenUp) this.#retry.cancel();
    else this.#retry.plan({ isUrgent: isCurrent && !isLogin });
  }
}

export function isLoginFailure(error: unknown): error is ClusterError {
  return error instanceof ClusterError && [LOGIN_FAILED, LOGIN_UNANSWERED].includes(error.reason ?? '');
}

/** Settles when the cluster is there, and fails otherwise. */
async function probe({ client, signal }: FoundCluster): Promise<void> {
  try {
    (await client.stream('/readyz', { timeout: PROBE_TIMEOUT, signal, isProbe: true })).destroy();
  } catch (error: unknown) {
    // Some clusters don't know the question, or answer it to administrators only.
    const isThere = error instanceof ClusterError && [FORBIDDEN, NOT_FOUND].includes(error.status ?? 0);
    if (!isThere) throw error;
  }
}
