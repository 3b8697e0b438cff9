import type { Readable } from 'node:stream';
import type { KubernetesObject, V1Status } from '@kubernetes/client-node';

type WatchEvent<Resource = KubernetesObject> =
  | { type: 'ADDED' | 'MODIFIED' | 'DELETED' | 'BOOKMARK'; object: Resource }
  | { type: 'ERROR'; object: V1Status };

/** What a cluster tells in the answer to a watch: one event a line. A connection that breaks is its end, too. */
export async function* readWatch<Resource = KubernetesObject>(
  response: Readable,
): AsyncGenerator<WatchEvent<Resource>> {
  let rest = '';
  const texts = response.setEncoding('utf8').iterator();
  for (;;) {
    const { value: text, done } = await texts.next().catch(() => ({ value: '', done: true }));
    if (done) return;
    const lines = `${rest}${text}`.split('\n');
    rest = lines.pop() ?? '';
    for (const line of lines) if (line) yield JSON.parse(line);
  }
}
