import { readFile } from 'node:fs/promises';
import type { RequestOptions } from 'node:https';
import type { Cluster, KubeConfig } from '@kubernetes/client-node';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { raceWithTimeout } from '../../async/raceWithTimeout.ts';
import type { KubeconfigUser, LoginProgram } from '../kubeconfig/Kubeconfig.ts';
import { ClusterError } from './ClusterError.ts';
import type { OidcLogins } from './OidcLogins.ts';
import { withBatchFile } from './withBatchFile.ts';

/** A login that is refused sooner isn't just out of date. */
const SHORTEST_LIFE = 10_000;

/** Some have the user log in with a browser. */
const LONGEST_LOGIN = 180_000;

/** The reason of the error when a login has failed. */
export const LOGIN_FAILED = 'Login';

/** What connections need to be the user's: certificates, headers, an agent where there is a proxy. */
export type Credentials = RequestOptions;

/** Logs a user in to a cluster, in any of the ways that a kubeconfig knows. It loads the client library when first used. */
export class ClusterLogin {
  #config: Promise<KubeConfig> | undefined;
  #start = 0;
  #token: string | undefined;
  #refusedToken: string | undefined;
  #running: Promise<Credentials> | undefined;

  constructor(
    private readonly cluster: Cluster,
    private readonly user: KubeconfigUser,
    /** Of programs that log in. */
    private readonly environment: Readonly<Record<string, string>>,
    private readonly oidcLogins: OidcLogins,
  ) {}

  /** Does what needs credentials, and once more with new ones when the cluster no longer takes those it got. */
  async use<Result>(act: (credentials: Credentials) => Promise<Result>): Promise<Result> {
    const credentials = await this.#get();
    const config = this.#config;
    try {
      return await act(credentials);
    } catch (error: unknown) {
      if (!(error instanceof ClusterError) || error.status !== 401) throw error;
      // Unless another request has begun to log in again in the meantime.
      if (this.#config === config) {
        if (!this.#mayHaveOthers) throw error;
        this.#config = undefined;
        this.#refusedToken = this.#token;
      }
      return act(await this.#get());
    }
  }

  get isRunning(): boolean {
    return this.#running !== undefined;
  }

  /** A program, a file or an identity provider gives them. */
  get #mayHaveOthers(): boolean {
    const { exec, authProvider, tokenFile } = this.user;
    return Boolean(exec ?? authProvider ?? tokenFile) && performance.now() - this.#start > SHORTEST_LIFE;
  }

  /** Several requests at the same time log in once. */
  #get(): Promise<Credentials> {
    this.#running ??= this.#logIn().finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  async #logIn(): Promise<Credentials> {
    if (!this.#config) {
      this.#start = performance.now();
      this.#config = createConfig(this.cluster, this.user, this.environment);
    }
    const credentials: Credentials = {};
    try {
      const login = (await this.#config).applyToHTTPSOptions(credentials);
      await raceWithTimeout(login, LONGEST_LOGIN, 'The login');
      const { agent, ca, cert, key } = credentials;
      // The library's agent would go on with the certificates of the first login, whatever the request says.
      if (typeof agent === 'object' && 'options' in agent) {
        Object.assign(Object(agent.options), { ca, cert, key });
      }
      this.#token = await this.#findToken();
    } catch (error: unknown) {
      this.#config = undefined;
      const message = `Unable to log in to the cluster at ${this.cluster.server}: ${messageOf(error).trim()}`;
      throw new ClusterError(message, { reason: LOGIN_FAILED, cause: error });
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

  async #findToken(): Promise<string | undefined> {
    const { tokenFile } = this.user;
    // Programs end it with a line break, and write it anew before it runs out.
    if (tokenFile) return (await readFile(tokenFile, 'utf-8')).trim();
    return this.oidcLogins.getToken(this.user, this.#refusedToken);
  }
}

async function createConfig(
  cluster: Cluster,
  user: KubeconfigUser,
  environment: Readonly<Record<string, string>>,
): Promise<KubeConfig> {
  const { KubeConfig: Config } = await import('@kubernetes/client-node');
  const config = new Config();
  // The library refuses plain HTTP unless it is told that certificates don't matter.
  const skipTLSVerify = cluster.skipTLSVerify || cluster.server.startsWith('http:');
  const exec = user.exec && {
    ...withBatchFile(user.exec, environment),
    env: [
      ...Object.entries(environment).map(([name, value]) => ({ name, value })),
      { name: 'KUBERNETES_EXEC_INFO', value: describeLogin(cluster, user.exec) },
      ...(user.exec.env ?? []),
    ],
  };
  // The library can't renew the tokens of identity providers.
  const authProvider = user.authProvider?.name === 'oidc' ? undefined : user.authProvider;
  config.loadFromClusterAndUser({ ...cluster, skipTLSVerify }, { ...user, exec, authProvider });
  return config;
}

/** What programs that log in expect to be told. */
function describeLogin(cluster: Cluster, { apiVersion, provideClusterInfo }: LoginProgram): string {
  const { server, caData, skipTLSVerify, tlsServerName, proxyUrl } = cluster;
  const about = {
    server,
    'certificate-authority-data': caData,
    'insecure-skip-tls-verify': skipTLSVerify,
    'tls-server-name': tlsServerName,
    'proxy-url': proxyUrl,
  };
  return JSON.stringify({
    kind: 'ExecCredential',
    apiVersion,
    spec: { interactive: false, ...(provideClusterInfo && { cluster: about }) },
  });
}
