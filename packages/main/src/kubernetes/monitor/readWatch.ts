import type { Readable } from 'node:stream';
import type { KubernetesObject, V1Status } from '@kubernetes/client-node';

export type WatchEvent =
  | { type: 'ADDED' | 'MODIFIED' | 'DELETED' | 'BOOKMARK'; object: KubernetesObject }
  | { type: 'ERROR'; object: V1Status };

/** What a cluster tells in the answer to a watch: one event a line. */
export async function* readWatch(response: Readable): AsyncGenerator<WatchEvent> {
  let rest = '';
  for await (const text of response.setEncoding('utf8')) {
    const lines = `${rest}${text}`.split('\n');
    rest = lines.pop() ?? '';
    for (const line of lines) if (line) yield JSON.parse(line);
  }
}
