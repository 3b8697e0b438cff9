/*
 * Wraps a response so that its body is counted, and drawn as a bar on standard output, while it is
 * read.
 */
import { stdout } from 'node:process';

const CELLS = 20;

/** Passes a download on, and draws its line anew whenever another twentieth has come. */
export function showProgress(title: string, { body, headers }: Response): Response {
  const total = Number(headers.get('content-length'));
  let loaded = 0;
  let drawn: number | undefined;
  const draw = (): void => {
    // 449 of 1000 bytes give 8 cells, shown as 40%. A missing or unusable length keeps the bar at
    // 0, and the cap holds it at 20 if more arrives than was announced.
    const cells = total > 0 ? Math.min(CELLS, Math.floor((loaded / total) * CELLS)) : 0;
    if (cells === drawn) return;
    drawn = cells;
    const bar = '.'.repeat(cells).padEnd(CELLS);
    stdout.write(`\r⚡️ Downloading ${title} [${bar}] ${(cells * 100) / CELLS}%`);
  };
  draw();
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, controller) {
      loaded += chunk.length;
      draw();
      controller.enqueue(chunk);
    },
    flush: () => void stdout.write('\n'),
  });
  return new Response(body?.pipeThrough(counter));
}
