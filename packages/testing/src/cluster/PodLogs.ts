import type { ServerResponse } from 'node:http';
import { ClusterFailure } from './ClusterFailure.ts';
import type { ClusterObject } from './ClusterObjects.ts';
import { countRestarts, isRunning, type PodContainer } from './PodContainer.ts';

interface Line {
  time: Date;
  text: string;
}

/** What the containers of pods have printed. Each run has a log of its own. */
export class PodLogs {
  /** Whether they are sent in the frames of a container's outputs. */
  areFramed = false;
  readonly #lines = new Map<string, Line[]>();
  readonly #followers = new Set<{
    key: string;
    container: string;
    write: (line: Line) => void;
    end: () => void;
  }>();

  add(container: PodContainer, text: string): void {
    const key = keyOf(container);
    const line = { time: new Date(), text };
    this.#lines.set(key, [...(this.#lines.get(key) ?? []), line]);
    for (const follower of this.#followers) if (follower.key === key) follower.write(line);
  }

  /** Ends the logs of containers that run no longer. */
  update(pod: ClusterObject): void {
    for (const follower of this.#followers) {
      const { key, container, end } = follower;
      if (key !== keyOf({ pod, container }) || isRunning({ pod, container })) continue;
      this.#followers.delete(follower);
      end();
    }
  }

  /** Goes on until the container has ended, when the request is to follow the log. */
  answer(container: PodContainer, query: URLSearchParams, response: ServerResponse, end: AbortSignal): void {
    const isPrevious = query.get('previous') === 'true';
    const key = keyOf(container, isPrevious ? 1 : 0);
    if (isPrevious && !this.#lines.has(key)) {
      const place = `"${container.container}" in pod "${container.pod.metadata.name}"`;
      throw new ClusterFailure(400, 'BadRequest', `previous terminated container ${place} not found`);
    }
    const withTime = query.get('timestamps') === 'true';
    const write = ({ time, text }: Line): void => {
      const content = Buffer.from(`${withTime ? `${time.toISOString()} ` : ''}${text}\n`);
      const header = Buffer.from([1, 0, 0, 0, 0, 0, 0, 0]);
      header.writeUInt32BE(content.length, 4);
      response.write(this.areFramed ? Buffer.concat([header, content]) : content);
    };
    response.writeHead(200, { 'content-type': 'text/plain' });
    response.flushHeaders();
    const lines = this.#lines.get(key) ?? [];
    const tail = Number(query.get('tailLines') ?? lines.length);
    // Whole seconds are all that a pod's machine is told.
    const since = Math.floor(Date.parse(query.get('sinceTime') ?? '1970') / 1000) * 1000;
    for (const line of lines.slice(Math.max(0, lines.length - tail))) {
      if (line.time.getTime() >= since) write(line);
    }
    if (query.get('follow') !== 'true' || isPrevious || !isRunning(container)) return void response.end();
    const follower = { key, container: container.container, write, end: () => response.end() };
    this.#followers.add(follower);
    response.on('close', () => this.#followers.delete(follower));
    end.addEventListener('abort', () => response.end());
  }
}

/** Of the run that goes on, or of one that was so many runs before. */
const keyOf = (container: PodContainer, runsBefore = 0): string =>
  [container.pod.metadata.uid, container.container, countRestarts(container) - runsBefore].join('/');
