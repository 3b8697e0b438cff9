import { readFile } from 'node:fs/promises';
import type { RequestOptions } from 'node:https';
import { isDeepStrictEqual } from 'node:util';
import type { KubeConfig } from '@kubernetes/client-node';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { KubeconfigCluster, KubeconfigUser } from '../kubeconfig/Kubeconfig.ts';
import { ClusterError } from './ClusterError.ts';
import { describeLogin } from './describeLogin.ts';
import type { OidcLogins } from './OidcLogins.ts';
import type { ProgramCredentials } from './runLoginProgram.ts';
import { takesConnections } from './takesConnections.ts';
import { withBatchFile } from './withBatchFile.ts';

/** A login that is refused sooner isn't just out of date. */
const SHORTEST_LIFE = 10_000;

/** The reason of the error when a login has failed. */
export const LOGIN_FAILED = 'Login';
/** The same, when a program took so long that it must have asked the user. */
export const LOGIN_UNANSWERED = 'LoginUnanswered';
/** Without a network, some fail only after half a minute. */
const LONGEST_UNATTENDED = 60_000;
/** One that has a network, or says something while it waits, mostly asks the user, who may refuse soon. */
const SHORTEST_REFUSAL = 5000;
/** Once a cluster has refused so many logins of a program in a row, that rests: each can open a browser tab. */
const MOST_REFUSALS = 2;
const REST = 300_000;

/** What connections need to be the user's: certificates, headers, an agent where there is a proxy. */
export type Credentials = RequestOptions;

export interface LoginProgramOptions {
  getEnvironment: () => Readonly<Record<string, string>>;
  /** Ends them. */
  signal: AbortSignal;
}

interface LoginUse {
  /** It asks for the cluster itself. What else is asked, a node or a server behind it may have refused. */
  isProbe?: boolean;
  /** Nobody logs in for who has given up. */
  signal?: AbortSignal;
}

/** Logs a user in to a cluster, in any of the ways that a kubeconfig knows. What that needs is loaded when first used. */
export class ClusterLogin {
  #config: Promise<KubeConfig> | undefined;
  #given: ProgramCredentials | undefined;
  /** When the user got in last. */
  #start = 0;
  /** The program took so long that it must have asked the user: for this login, or for one before that was refused at once. */
  #hasAskedUser = false;
  #token: string | undefined;
  #refusedToken: string | undefined;
  /** How many logins of the program the cluster has refused in a row, and the last of them. */
  #refusals = 0;
  #refused: ProgramCredentials | undefined;
  /** The last login that the cluster took. Some programs still give it for a while after it has run out. */
  #taken: ProgramCredentials | undefined;
  /** Whether the cluster refuses the login. Many requests want to know that at the same time. */
  #question: Promise<boolean> | undefined;
  #running: Promise<Credentials> | undefined;
  /** Why the program has failed. Until somebody wants it to try again, nothing has it ask the user once more. */
  #failure: unknown;
  #prompt: string | undefined;
  readonly #onDidChangePrompt = new EventEmitter();
  readonly onDidChangePrompt = this.#onDidChangePrompt.event;
  readonly #onDidTry = new EventEmitter<ClusterError | undefined>();
  /** A program has logged the user in, or has failed. It doesn't try again then until somebody wants it. */
  readonly onDidTry = this.#onDidTry.event;

  constructor(
    private readonly cluster: KubeconfigCluster,
    private readonly user: KubeconfigUser,
    private readonly programs: LoginProgramOptions,
    private readonly oidcLogins: OidcLogins,
    /** Asks the cluster for what everybody sees who is logged in. */
    private readonly ask: (credentials: Credentials) => Promise<unknown>,
  ) {}

  /** What the program that logs in tells the user while it waits. */
  get prompt(): string | undefined {
    return this.#prompt;
  }

  /** @param isWanted whether the user wants that himself. Otherwise, a program whose logins were refused goes on resting. */
  tryAgain({ isWanted = false } = {}): void {
    if (isWanted) this.#refusals = Math.min(this.#refusals, MOST_REFUSALS - 1);
    if (!this.#isResting) this.#failure = undefined;
  }

  /** Does what needs credentials, and once more with new ones when the cluster no longer takes those it got. */
  async use<Result>(
    act: (credentials: Credentials) => Promise<Result>,
    { isProbe, signal }: LoginUse = {},
    mayRepeat = true,
  ): Promise<Result> {
    const credentials = await this.#get();
    const [config, given] = [this.#config, this.#given];
    const isNew = performance.now() - this.#start <= SHORTEST_LIFE;
    // No other request has logged in again in the meantime, or has begun to.
    const isLast = (): boolean => this.#config === config && this.#given === given;
    try {
      const result = await act(credentials);
      this.#refusals = 0;
      this.#taken = given;
      return result;
    } catch (error: unknown) {
      if (!(error instanceof ClusterError) || error.status !== 401) throw error;
      if (isLast()) {
        const isToBlame = this.#mayHaveOthers && (isProbe || (await this.#isRefused(credentials)));
        if (!isToBlame) throw error;
        signal?.throwIfAborted();
      }
      if (isLast()) {
        this.#countRefusal();
        if (isNew && this.#hasAskedUser) {
          // The next login would soon open another browser tab, for the same account.
          this.#failure = leaveToUser(`The cluster refuses this account: ${error.message}`, error);
        } else if (!mayRepeat || isNew || this.#isResting) {
          throw error;
        }
        this.#config = undefined;
        this.#refusedToken = this.#token;
        this.#hasAskedUser &&= isNew;
      } else if (!mayRepeat) {
        throw error;
      }
      return this.use(act, { isProbe, signal }, false);
    }
  }

  /** Only success, or no answer at all, speaks for the login: what stands before a cluster can refuse it in other ways. */
  #isRefused(credentials: Credentials): Promise<boolean> {
    this.#question ??= this.ask(credentials)
      .then(
        () => false,
        (error: unknown) => error instanceof ClusterError,
      )
      .finally(() => {
        this.#question = undefined;
      });
    return this.#question;
  }

  #countRefusal(): void {
    if (!this.#given || this.#given === this.#refused || hasEnded(this.#given)) return;
    if (isDeepStrictEqual(this.#given, this.#taken)) return;
    this.#refused = this.#given;
    this.#refusals++;
  }

  get #isResting(): boolean {
    return this.#refusals >= MOST_REFUSALS && performance.now() - this.#start < REST;
  }

  /** A program, a file or an identity provider gives them. */
  get #mayHaveOthers(): boolean {
    const { exec, authProvider, tokenFile } = this.user;
    return Boolean(exec ?? authProvider ?? tokenFile);
  }

  /** Several requests at the same time log in once. */
  #get(): Promise<Credentials> {
    this.#running ??= this.#logIn().finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  async #logIn(): Promise<Credentials> {
    const isNew = !this.#config;
    if (isNew) this.#given = undefined;
    this.#config ??= createConfig(this.cluster, this.user);
    const credentials: Credentials = {};
    try {
      await (await this.#config).applyToHTTPSOptions(credentials);
      const { clientCertificateData, clientKeyData } = (await this.#askProgram(credentials.agent)) ?? {};
      if (clientCertificateData) credentials.cert = clientCertificateData;
      if (clientKeyData) credentials.key = clientKeyData;
      const { agent, ca, cert, key } = credentials;
      // The library's agent would go on with the certificates of the first login, whatever the request says.
      if (typeof agent === 'object' && 'options' in agent) {
        Object.assign(Object(agent.options), { ca, cert, key });
      }
      this.#token = await this.#findToken();
      if (isNew) this.#start = performance.now();
    } catch (error: unknown) {
      this.#config = undefined;
      const message = `Unable to log in to the cluster at ${this.cluster.server}: ${messageOf(error).trim()}`;
      const reason = error instanceof ClusterError ? error.reason : LOGIN_FAILED;
      const failure = new ClusterError(message, { reason, cause: error });
      if (this.#failure) this.#onDidTry.fire(failure);
      throw failure;
    }
    const { impersonateUid, impersonateGroups } = this.user;
    return {
      ...credentials,
      headers: {
        ...credentials.headers,
        ...(this.#token && { Authorization: `Bearer ${this.#token}` }),
        ...(impersonateUid && { 'Impersonate-Uid': impersonateUid }),
        ...(impersonateGroups?.length && { 'Impersonate-Group': [...impersonateGroups] }),
      },
    };
  }

  /**
   * Unless what it has given is still good.
   * @param agent knows the way to the cluster
   */
  async #askProgram(agent: Credentials['agent']): Promise<ProgramCredentials | undefined> {
    const { exec } = this.user;
    if (!exec || (this.#given && (this.#isResting || !hasEnded(this.#given)))) return this.#given;
    if (this.#failure) throw this.#failure;
    // What is still said of the last login isn't said of the next one.
    this.#given = undefined;
    this.#question = undefined;
    const { getEnvironment, signal } = this.programs;
    const environment = getEnvironment();
    const info = await describeLogin(this.cluster, exec);
    const own = exec.env?.map(({ name, value }) => [name, value ?? '']) ?? [];
    const { runLoginProgram } = await import('./runLoginProgram.ts');
    const begin = performance.now();
    // Asked only after a failure, a network that has come back meanwhile would count as one.
    const hasNetwork = takesConnections(this.cluster.server, agent, SHORTEST_REFUSAL);
    const env = { ...environment, KUBERNETES_EXEC_INFO: info, ...Object.fromEntries(own) };
    try {
      this.#given = await runLoginProgram(withBatchFile(exec, environment), { env, signal }, said =>
        this.#say(said),
      );
      this.#start = performance.now();
      // Browsers remember a refused account, and take it again without a question.
      this.#hasAskedUser ||= this.#start - begin >= SHORTEST_REFUSAL;
      this.#onDidTry.fire(undefined);
      return this.#given;
    } catch (error: unknown) {
      const time = performance.now() - begin;
      const isUnanswered =
        time >= LONGEST_UNATTENDED ||
        (time >= SHORTEST_REFUSAL && (this.#prompt !== undefined || (await hasNetwork)));
      this.#failure = isUnanswered ? leaveToUser(messageOf(error), error) : error;
      throw this.#failure;
    } finally {
      this.#say(undefined);
    }
  }

  #say(prompt: string | undefined): void {
    if (prompt === this.#prompt) return;
    this.#prompt = prompt;
    this.#onDidChangePrompt.fire();
  }

  async #findToken(): Promise<string | undefined> {
    const { tokenFile } = this.user;
    // Programs end it with a line break, and write it anew before it runs out.
    if (tokenFile) return (await readFile(tokenFile, 'utf-8')).trim();
    return this.#given?.token ?? this.oidcLogins.getToken(this.user, this.#refusedToken);
  }
}

function hasEnded({ expirationTimestamp: end }: ProgramCredentials): boolean {
  return Boolean(end && Date.parse(end) <= Date.now());
}

/** A failure after which nobody is asked to log in until he does something himself. */
function leaveToUser(reason: string, cause: unknown): ClusterError {
  const message = `${reason.trim()}\nYou are asked again as soon as you open another Kubernetes page.`;
  return new ClusterError(message, { reason: LOGIN_UNANSWERED, cause });
}

async function createConfig(cluster: KubeconfigCluster, user: KubeconfigUser): Promise<KubeConfig> {
  const { KubeConfig: Config } = await import('@kubernetes/client-node');
  const config = new Config();
  // The library refuses plain HTTP unless it is told that certificates don't matter.
  const skipTLSVerify = cluster.skipTLSVerify || cluster.server.startsWith('http:');
  // With this name, the library leaves it to the proxy to find the cluster's address.
  const proxyUrl = cluster.proxyUrl?.replace(/^socks5:/, 'socks5h:');
  // The library can't renew the tokens of identity providers, and hides what programs say.
  const authProvider = user.authProvider?.name === 'oidc' ? undefined : user.authProvider;
  config.loadFromClusterAndUser(
    { ...cluster, skipTLSVerify, proxyUrl },
    { ...user, exec: undefined, authProvider },
  );
  return config;
}
