/*
 * Sends GET requests to a Kubernetes API with the address and credentials of one kubeconfig
 * context. `open` resolves the context once, and the instance then keeps server and TLS options
 * for its requests. `get` hands out the response as a stream, which also suits watches, and
 * `getJson` reads such a response to its end.
 */
import { readFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { get, type RequestOptions } from 'node:https';
import { json } from 'node:stream/consumers';
import { readKubeconfigYaml } from '@velkor-desktop/system/kubeconfig/kubeconfigYaml';

/** What is read of a kubeconfig. `kind` writes certificates and keys into the file itself. */
interface KubeConfig {
  contexts?: { name: string; context: { cluster: string; user: string } }[];
  clusters?: { name: string; cluster: { server: string; 'certificate-authority-data'?: string } }[];
  users?: { name: string; user: KubeConfigUser }[];
}

interface KubeConfigUser {
  'client-certificate-data'?: string;
  'client-key-data'?: string;
  token?: string;
}

/** Reads from the API of a new cluster, of which the application doesn't know yet. */
export class ClusterAccess {
  private constructor(
    private readonly server: string,
    private readonly options: RequestOptions,
  ) {}

  static async open(kubeconfigPath: string, contextName: string): Promise<ClusterAccess> {
    const kubeConfig = readKubeconfigYaml<KubeConfig>(await readFile(kubeconfigPath, 'utf-8'));
    const { contexts = [], clusters = [], users = [] } = kubeConfig ?? {};
    // A context only holds names, by which its cluster and its user are looked up in the other two
    // lists.
    const context = contexts.find(({ name }) => name === contextName)?.context;
    const cluster = clusters.find(({ name }) => name === context?.cluster)?.cluster;
    const user = users.find(({ name }) => name === context?.user)?.user;
    // A missing user is no error here: the requests then go without credentials.
    if (!cluster) throw new Error(`The kubeconfig at ${kubeconfigPath} has no context ${contextName}`);
    return new ClusterAccess(cluster.server, {
      ca: decode(cluster['certificate-authority-data']),
      cert: decode(user?.['client-certificate-data']),
      key: decode(user?.['client-key-data']),
      headers: user?.token ? { authorization: `Bearer ${user.token}` } : {},
    });
  }

  /** Fails unless the cluster answers with a success. */
  async get(path: string, signal: AbortSignal): Promise<IncomingMessage> {
    const { promise, resolve, reject } = Promise.withResolvers<IncomingMessage>();
    // Resolves as soon as the headers are there, with the body still to be read by the caller.
    // Aborting the signal before that rejects. The path is appended as it is, so it starts with a
    // slash.
    get(this.server + path, { ...this.options, signal }, resolve).on('error', reject);
    const response = await promise;
    if (response.statusCode === 200) return response;
    // An unread body would keep the connection occupied, so it is discarded before the error is
    // thrown.
    response.resume();
    throw new Error(`${response.statusCode} ${response.statusMessage}`);
  }

  async getJson<Answer>(path: string, signal: AbortSignal): Promise<Answer> {
    const answer: unknown = await json(await this.get(path, signal));
    // Nothing checks the shape of the answer: the type is the caller's claim.
    return answer as Answer;
  }
}

/**
 * What is absent stays undefined, so that Node.js applies its defaults, such as its own list of
 * authorities for `ca`.
 */
function decode(data: string | undefined): Buffer | undefined {
  return data === undefined ? undefined : Buffer.from(data, 'base64');
}
