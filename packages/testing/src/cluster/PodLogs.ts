import type { ServerResponse } from 'node:http';
import type { PodContainer } from './PodContainer.ts';

interface Line {
  time: Date;
  text: string;
}

/** What the containers of pods have printed. */
export class PodLogs {
  readonly #lines = new Map<string, Line[]>();
  readonly #followers = new Set<{ key: string; write: (line: Line) => void }>();

  add(container: PodContainer, text: string): void {
    const key = keyOf(container);
    const line = { time: new Date(), text };
    this.#lines.set(key, [...(this.#lines.get(key) ?? []), line]);
    for (const follower of this.#followers) if (follower.key === key) follower.write(line);
  }

  /** Goes on until the pod has ended, when the request is to follow the log. */
  answer(container: PodContainer, query: URLSearchParams, response: ServerResponse, end: AbortSignal): void {
    const key = keyOf(container);
    const withTime = query.get('timestamps') === 'true';
    const write = ({ time, text }: Line): void =>
      void response.write(`${withTime ? `${time.toISOString()} ` : ''}${text}\n`);
    response.writeHead(200, { 'content-type': 'text/plain' });
    response.flushHeaders();
    const tail = query.get('tailLines');
    const lines = this.#lines.get(key) ?? [];
    for (const line of tail === null ? lines : lines.slice(lines.length - Number(tail))) write(line);
    if (query.get('follow') !== 'true') return void response.end();
    const follower = { key, write };
    this.#followers.add(follower);
    response.on('close', () => this.#followers.delete(follower));
    end.addEventListener('abort', () => response.end());
  }
}

const keyOf = ({ pod: { metadata }, container }: PodContainer): string => `${metadata.uid}/${container}`;
