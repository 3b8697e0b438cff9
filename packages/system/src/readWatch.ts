import type { Readable } from 'node:stream';
import type { KubernetesObject, V1Status } from '@kubernetes/client-node';
import { SizeLimit } from './SizeLimit.ts';

type WatchEvent<Resource = KubernetesObject> =
  | { type: 'ADDED' | 'MODIFIED' | 'DELETED' | 'BOOKMARK'; object: Resource }
  | { type: 'ERROR'; object: V1Status };

/** An object has at most some megabytes. */
const LONGEST_LINE = 16_000_000;

/** A connection can die without a word. Most living ones are heard of once a minute, if `allowWatchBookmarks` asks for it. */
const LONGEST_SILENCE = 90_000;

/** What a cluster tells in the answer to a watch: one event a line. A connection that breaks is its end, too. */
export async function* readWatch<Resource = KubernetesObject>(
  response: Readable,
): AsyncGenerator<WatchEvent<Resource>> {
  let rest = '';
  let limit = new SizeLimit(LONGEST_LINE);
  const texts = response.setEncoding('utf8').iterator();
  const silence = setTimeout(() => response.destroy(), LONGEST_SILENCE);
  try {
    for (;;) {
      const { value: text, done } = await texts.next().catch(() => ({ value: '', done: true }));
      if (done) return;
      silence.refresh();
      // Only this piece is looked through, however long the line is by now.
      const lines = text.split('\n');
      lines[0] = rest + lines[0];
      rest = lines.pop() ?? '';
      if (lines.length > 0) limit = new SizeLimit(LONGEST_LINE);
      for (const line of lines) if (line) yield JSON.parse(line);
      limit.count(text.length);
    }
  } finally {
    response.destroy();
    clearTimeout(silence);
  }
}
