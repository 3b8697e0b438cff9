/**
 * Stands in for the program `kind`: its nodes are containers of the engine that the Docker CLI finds, with the labels and
 * ports that real ones have, but nothing of Kubernetes in them. `KIND_TEST_CLUSTER` names a kubeconfig whose first cluster
 * answers in their place. A node whose image doesn't print that the system has started fails, as real ones do.
 */

import { execFileSync } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { parse, stringify } from 'yaml';

interface Config {
  name?: string;
  nodes?: {
    role: string;
    image?: string;
    extraPortMappings?: { containerPort: number; hostPort: number }[];
  }[];
}

/**
 * The default node echoes this line itself; `awaitStart` looks for it in the logs of each node.
 */
const STARTED = 'Reached target Multi-User System.';
const START_TIMEOUT = 30_000;

type Entry = { name: string };
type KubeConfig = Record<'clusters' | 'users' | 'contexts', Entry[]> & { 'current-context'?: string };

/**
 * Parsing is strict: an option not listed here throws before the `try` at the end is reached.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    version: { type: 'boolean' },
    config: { type: 'string' },
    kubeconfig: { type: 'string' },
    name: { type: 'string', short: 'n' },
  },
});

/**
 * Messages go to stderr, so that stdout holds just the answers: the version or the names of
 * clusters.
 */
const print = (line: string): boolean => process.stderr.write(`${line}\n`);

function docker(...args: string[]): string {
  return dockerWith('', ...args);
}

/**
 * Runs the Docker CLI with the input on its stdin and gives back the trimmed stdout. A failure
 * becomes an error that carries what the command wrote to stderr.
 */
function dockerWith(input: string | Buffer, ...args: string[]): string {
  try {
    return execFileSync('docker', args, { encoding: 'utf-8', stdio: 'pipe', input }).trim();
  } catch (error: unknown) {
    const reason = error instanceof Error && 'stderr' in error ? error.stderr : error;
    throw new Error(`command "docker ${args[0]}" failed with error: ${reason}`);
  }
}

/**
 * `--all` also finds nodes that have stopped. Splitting an empty output gives one empty string,
 * which the filter drops, so no nodes means an empty list.
 */
function listNodes(cluster: string): string[] {
  const filter = `label=io.x-k8s.kind.cluster=${cluster}`;
  return docker('ps', '--all', '--filter', filter, '--format', '{{.Names}}').split('\n').filter(Boolean);
}

/**
 * Docker prints the label once for each node, so a cluster with three nodes comes up three times
 * before the set joins them.
 */
function listClusters(): string[] {
  const label = 'io.x-k8s.kind.cluster';
  const names = docker('ps', '--all', '--filter', `label=${label}`, '--format', `{{.Label "${label}"}}`);
  return [...new Set(names.split('\n'))];
}

/**
 * A path that doesn't exist, the empty one included, gives empty lists. What the file says is
 * spread last and wins over these defaults.
 */
function readKubeconfig(path: string): KubeConfig {
  const content = existsSync(path) ? parse(readFileSync(path, 'utf-8')) : undefined;
  return { apiVersion: 'v1', kind: 'Config', clusters: [], users: [], contexts: [], ...content };
}

/** Takes the cluster's entries out, and puts the given ones in. */
function changeKubeconfig(cluster: string, added?: { cluster: object; user: object }): void {
  const path = values.kubeconfig ?? '';
  const name = `kind-${cluster}`;
  const kubeconfig = readKubeconfig(path);
  // Taking the old entry out first keeps a repeated creation from leaving duplicates. The name
  // comes after the spread, so an entry copied from another kubeconfig loses its own name and
  // becomes, say, `kind-shop`.
  const replace = (entries: Entry[], entry: object | undefined): Entry[] => [
    ...entries.filter(other => other.name !== name),
    ...(entry ? [{ ...entry, name }] : []),
  ];
  kubeconfig.clusters = replace(kubeconfig.clusters, added?.cluster);
  kubeconfig.users = replace(kubeconfig.users, added?.user);
  kubeconfig.contexts = replace(kubeconfig.contexts, added && { context: { cluster: name, user: name } });
  // A new cluster becomes the current one. On removal the current context is cleared only if it
  // was this cluster's; another choice stays.
  if (added) kubeconfig['current-context'] = name;
  else if (kubeconfig['current-context'] === name) delete kubeconfig['current-context'];
  mkdirSync(dirname(path), { recursive: true });
  // The mode counts only when this write creates the file; an existing one keeps its rights.
  writeFileSync(path, stringify(kubeconfig), { mode: 0o600 });
}

async function createCluster(): Promise<void> {
  const config: Config = parse(readFileSync(values.config ?? '', 'utf-8'));
  const { name = 'kind', nodes = [{ role: 'control-plane' }] } = config;
  print(`Creating cluster "${name}" ...`);
  // Must stay outside the `try` below: its `catch` removes all nodes with this name, which here
  // would be those of the cluster that already exists.
  if (listNodes(name).length > 0) {
    throw new Error(`failed to create cluster: node(s) already exist for a cluster with the name "${name}"`);
  }
  // From 30000 to 59999, as the upper bound is excluded. The control plane publishes it, and the
  // kubeconfig points to it when no test cluster is given.
  const apiPort = randomInt(30_000, 60_000);
  try {
    for (const [index, { role, image, extraPortMappings = [] }] of nodes.entries()) {
      const ports = extraPortMappings.map(({ hostPort, containerPort }) => `${hostPort}:${containerPort}`);
      if (role === 'control-plane') ports.push(`127.0.0.1:${apiPort}:6443`);
      // The first node gets no number, later ones get their index among all nodes:
      // `shop-control-plane`, then `shop-worker1`.
      const node = docker(
        ...['run', '--detach', '--stop-signal=KILL', `--name=${name}-${role}${index || ''}`],
        ...[`--label=io.x-k8s.kind.cluster=${name}`, `--label=io.x-k8s.kind.role=${role}`],
        ...ports.map(port => `--publish=${port}`),
        ...(image ? [image] : ['busybox', 'sh', '-c', `echo ${STARTED}; sleep 86400`]),
      );
      // Nodes start one after another; the first that fails ends the loop and has those before it
      // removed as well.
      await awaitStart(node);
    }
  } catch (error: unknown) {
    removeNodes(name);
    throw error;
  }
  print(' ✓ Preparing nodes 📦\n ✓ Starting control-plane 🕹️');
  const { KIND_TEST_CLUSTER } = process.env;
  const { clusters, users } = readKubeconfig(KIND_TEST_CLUSTER ?? '');
  // The defaults apply when `KIND_TEST_CLUSTER` is unset or its kubeconfig lists nothing.
  // Otherwise its first cluster and first user are taken over.
  const [cluster = { cluster: { server: `https://127.0.0.1:${apiPort}` } }] = clusters;
  const [user = { user: {} }] = users;
  changeKubeconfig(name, { cluster, user });
  print(`Set kubectl context to "kind-${name}"`);
}

async function awaitStart(node: string): Promise<void> {
  const deadline = Date.now() + START_TIMEOUT;
  // The logs are read before the state, so a container that printed the line and then ended still
  // counts as started. One that ended without it fails at once instead of using up the 30 seconds.
  while (!docker('logs', node).includes(STARTED)) {
    const isRunning = docker('inspect', '--format', '{{.State.Running}}', node) === 'true';
    if (!isRunning || Date.now() > deadline) {
      throw new Error('failed to create cluster: could not find a log line that matches "Reached target .*"');
    }
    await sleep(100);
  }
}

function removeNodes(cluster: string): void {
  const nodes = listNodes(cluster);
  // `docker rm` without a name is an error, hence the check.
  if (nodes.length > 0) docker('rm', '--force', '--volumes', ...nodes);
  print(`Deleted nodes: ${JSON.stringify(nodes)}`);
}

/** Is content when there is nothing to delete. */
function deleteCluster(): void {
  const name = values.name ?? 'kind';
  print(`Deleting cluster "${name}" ...`);
  removeNodes(name);
  changeKubeconfig(name);
}

function loadImage(archive: string): void {
  const name = values.name ?? 'kind';
  const nodes = listNodes(name);
  if (nodes.length === 0) {
    throw new Error(`no nodes found for cluster "${name}"`);
  }
  // "docker cp" would keep the file's owner, whom an engine without root's rights doesn't know.
  for (const node of nodes) {
    // The archive goes through stdin into a file in the node. Nothing unpacks it there; a test can
    // look for `/images.tar`.
    dockerWith(readFileSync(archive), 'exec', '--interactive', node, 'dd', 'of=/images.tar');
  }
}

const { KIND_EXPERIMENTAL_PROVIDER: provider } = process.env;
if (provider && provider !== 'docker') {
  print(`ignoring unknown value "${provider}" for KIND_EXPERIMENTAL_PROVIDER`);
}
/**
 * The second word picks the action; the first one only tells `create` from deletion.
 */
const [first, second, third = ''] = positionals;
try {
  if (values.version) console.log('kind version 0.30.0');
  else if (second === 'clusters') console.log(listClusters().join('\n'));
  else if (second === 'cluster') await (first === 'create' ? createCluster : deleteCluster)();
  else if (second === 'image-archive') loadImage(third);
  else throw new Error(`unknown command "${first}"`);
} catch (error: unknown) {
  print(`ERROR: ${error instanceof Error ? error.message : error}`);
  process.exit(1);
}
