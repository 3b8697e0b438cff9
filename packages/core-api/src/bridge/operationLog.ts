import type { StreamOptions } from './operation.ts';

/**
 * The page's mark for an operation, handed back with each of its messages. Only a plain value comes back as the same one:
 * records are copied on their way.
 */
export type OperationKey = string | number;

const levels = ['log', 'warn', 'error', 'finish'] as const;

export type OperationLogLevel = (typeof levels)[number];

/** Gets the operation's key, then a level and what was logged, and at last `finish`. */
export type OperationLogCallback = (key: OperationKey, level: OperationLogLevel, values?: unknown[]) => void;

/** Listens to a long operation's log for the page. */
export function operationLog(key: OperationKey, callback: OperationLogCallback) {
  return {
    onData: (level: OperationLogLevel, values?: unknown[]): void => {
      if (levels.includes(level)) callback(key, level, values);
    },
  };
}

/** Operations on connections and tools share one counter, so the page can tell all of them apart. */
export const connectionTask = {
  family: 'provider-registry:taskConnection',
  until: 'settled',
} satisfies StreamOptions;
