import { isAbsolute, join } from 'node:path';
import type { Cluster, Context, User } from '@kubernetes/client-node';
import { z } from 'zod';

const text = z.string().optional().catch(undefined);
const names = z.array(z.string()).optional().catch(undefined);

/** Under this name, a cluster has what its login program needs to know. */
const LOGIN_EXTENSION = 'client.authentication.k8s.io/exec';

/** Entries that lack what they need are left out: the others can still be used. */
const entries = <Entry extends z.ZodType>(entry: Entry) =>
  z
    .array(z.unknown())
    .nullish()
    .transform(list => (list ?? []).flatMap(item => entry.safeParse(item).data ?? []));

const clusterFields = z.object({
  server: z.string(),
  'certificate-authority': text,
  'certificate-authority-data': text,
  'insecure-skip-tls-verify': z.boolean().optional().catch(undefined),
  'tls-server-name': text,
  'proxy-url': text,
  extensions: entries(z.object({ name: z.string(), extension: z.unknown() })).catch([]),
});

const loginProgram = z.looseObject({
  command: z.string(),
  args: z.array(z.string()).nullish(),
  apiVersion: text,
  /** How to get the program. */
  installHint: text,
  env: z.array(z.object({ name: z.string(), value: z.string().nullish() })).nullish(),
  provideClusterInfo: z.boolean().nullish(),
});

/** A program that gives the credentials. */
export type LoginProgram = z.infer<typeof loginProgram>;

const userFields = z.object({
  'client-certificate': text,
  'client-certificate-data': text,
  'client-key': text,
  'client-key-data': text,
  token: text,
  tokenFile: text,
  username: text,
  password: text,
  as: text,
  'as-uid': text,
  'as-groups': names,
  exec: loginProgram.nullish(),
  'auth-provider': z.looseObject({ name: z.string() }).nullish().catch(undefined),
});

const contextFields = z.object({ cluster: z.string(), user: text, namespace: text });

const kubeconfigFile = z.object({
  clusters: entries(z.object({ name: z.string(), cluster: clusterFields })),
  users: entries(z.object({ name: z.string(), user: userFields.nullish() })),
  contexts: entries(z.object({ name: z.string(), context: contextFields })),
  'current-context': text,
});

/** A cluster with what its login program needs to know. */
export interface KubeconfigCluster extends Cluster {
  readonly loginConfig?: unknown;
}

/** A user with all that the client library doesn't know of. */
export interface KubeconfigUser extends User {
  readonly exec?: LoginProgram;
  /** Holds the token of the moment. */
  readonly tokenFile?: string;
  readonly impersonateUid?: string;
  readonly impersonateGroups?: readonly string[];
}

interface KubeconfigEntries {
  readonly contexts: readonly Context[];
  readonly clusters: readonly KubeconfigCluster[];
  readonly users: readonly KubeconfigUser[];
  /** Empty when there is none. */
  readonly currentContext: string;
}

/** What a kubeconfig file says, as it was when it was read. */
export class Kubeconfig implements KubeconfigEntries {
  static readonly empty = new Kubeconfig({ contexts: [], clusters: [], users: [], currentContext: '' });

  readonly contexts: readonly Context[];
  readonly clusters: readonly KubeconfigCluster[];
  readonly users: readonly KubeconfigUser[];
  readonly currentContext: string;

  constructor({ contexts, clusters, users, currentContext }: KubeconfigEntries) {
    this.contexts = contexts;
    this.clusters = clusters;
    this.users = users;
    this.currentContext = currentContext;
  }

  /** Takes what a file says. Files that it names lie beside it, in the folder. */
  static from(content: unknown, folder: string): Kubeconfig {
    const file = kubeconfigFile.parse(content ?? {});
    const locate = (path: string): string => (isAbsolute(path) ? path : join(folder, path));
    const locateAny = (path: string | undefined) => path && locate(path);
    return new Kubeconfig({
      contexts: file.contexts.map(({ name, context }) => ({
        name,
        cluster: context.cluster,
        user: context.user ?? '',
        ...(context.namespace && { namespace: context.namespace }),
      })),
      clusters: file.clusters.map(({ name, cluster }) => ({
        name,
        server: toAddress(cluster.server),
        caData: cluster['certificate-authority-data'],
        caFile: locateAny(cluster['certificate-authority']),
        skipTLSVerify: cluster['insecure-skip-tls-verify'] ?? false,
        tlsServerName: cluster['tls-server-name'],
        proxyUrl: cluster['proxy-url'],
        loginConfig: cluster.extensions.find(each => each.name === LOGIN_EXTENSION)?.extension,
      })),
      users: file.users.map(({ name, user }) => ({
        name,
        certData: user?.['client-certificate-data'],
        certFile: locateAny(user?.['client-certificate']),
        keyData: user?.['client-key-data'],
        keyFile: locateAny(user?.['client-key']),
        token: user?.tokenFile ? undefined : user?.token,
        username: user?.username,
        password: user?.password,
        impersonateUser: user?.as,
        impersonateUid: user?.['as-uid'],
        impersonateGroups: user?.['as-groups'],
        exec: user?.exec
          ? {
              ...user.exec,
              // One without a folder is looked for as always.
              command: /[\\/]/.test(user.exec.command) ? locate(user.exec.command) : user.exec.command,
            }
          : undefined,
        tokenFile: locateAny(user?.tokenFile),
        authProvider: user?.['auth-provider'],
      })),
      currentContext: file['current-context'] ?? '',
    });
  }

  findContext(name: string): Context | undefined {
    return this.contexts.find(context => context.name === name);
  }

  /** The same, with another namespace for the current context. */
  withNamespace(namespace: string): Kubeconfig {
    const contexts = this.contexts.map(context =>
      context.name === this.currentContext ? { ...context, namespace } : context,
    );
    return new Kubeconfig({ ...this, contexts });
  }
}

/** Hosts are written without the protocol too. */
function toAddress(server: string): string {
  return (/^https?:/.test(server) ? server : `https://${server}`).replace(/\/+$/, '');
}
