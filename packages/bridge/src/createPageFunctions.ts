/*
 * Turns the declared operations of all areas into one flat object of functions. Requests go
 * straight to the main process, streams go through one shared `Streams`, and bridged operations
 * use the implementation passed in.
 */
import type { Area } from '@velkor-desktop/core-api/bridge/area';
import { areas, type BridgedFunctions } from '@velkor-desktop/core-api/bridge/areas';
import { ask } from '@velkor-desktop/core-api/bridge/ask';
import type { Operation } from '@velkor-desktop/core-api/bridge/operation';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';
import { Streams } from './Streams.ts';

type PageFunction = (...args: unknown[]) => Promise<unknown>;

/** Makes the page's functions from the declared operations, by name. */
export function createPageFunctions(
  host: BridgeHost,
  bridged: Record<keyof BridgedFunctions, (...args: never) => Promise<unknown>>,
): Record<string, PageFunction> {
  const streams = new Streams(host);
  // Handed on without its host, so it must be bound.
  const invoke = host.invoke.bind(host);

  const create = (area: Area, name: string, operation: Operation): PageFunction => {
    switch (operation.kind) {
      case 'request':
        return (...args) => ask(invoke, area, name, ...args);
      case 'stream':
        return (...args) => streams.start(area, name, operation, args);
      case 'bridged':
        return Reflect.get(bridged, name);
    }
  };

  // Area names are dropped here, so operation names must be unique across areas: of two equal ones
  // the later would win.
  return Object.fromEntries(
    Object.values<Area>(areas).flatMap(area =>
      Object.entries(area.operations).map(([name, operation]) => [name, create(area, name, operation)]),
    ),
  );
}
