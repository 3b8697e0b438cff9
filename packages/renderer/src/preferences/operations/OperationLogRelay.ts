import type { OperationKey, OperationLogCallback } from '@velkor-desktop/core-api/bridge/operationLog';

/** Hears what an operation logs: the values of one message or, when it is told again, all messages of a level in a row. */
export interface OperationLogHandler {
  log(values: unknown[]): void;
  warn(values: unknown[]): void;
  error(values: unknown[]): void;
  onEnd(): void;
}

type LoggedLevel = Exclude<keyof OperationLogHandler, 'onEnd'>;

interface OperationRecord {
  messages: { level: LoggedLevel; values: unknown[] }[];
  hasEnded: boolean;
  /** Nothing while no screen shows the operation. */
  handler: OperationLogHandler | undefined;
}

let keys = 0;
const records = new Map<OperationKey, OperationRecord>();

/** Keeps what a new operation logs, and passes it on. Answers the key under which it is to be started. */
export function startOperationLog(handler: OperationLogHandler): OperationKey {
  const key = `operation-${++keys}`;
  records.set(key, { messages: [], hasEnded: false, handler });
  return key;
}

/** To be handed to the main process together with the key. */
export const relayOperationLog: OperationLogCallback = (key, level, values = []) => {
  const record = records.get(key);
  if (!record) return;
  if (level === 'finish') {
    record.hasEnded = true;
    record.handler?.onEnd();
  } else {
    record.messages.push({ level, values });
    record.handler?.[level](values);
  }
};

/** The screen goes away; the operation goes on, and its log is kept. */
export function detachOperationLog(key: OperationKey): void {
  const record = records.get(key);
  if (record) record.handler = undefined;
}

/** Tells another screen all that has been, in its order, and then what is to come. */
export function reattachOperationLog(key: OperationKey, handler: OperationLogHandler): void {
  const record = records.get(key);
  if (!record) return;
  record.handler = handler;
  for (const { level, values } of record.messages) handler[level](values);
  if (record.hasEnded) handler.onEnd();
}

/** Forgets the operation: nothing that it still logs is kept or told. */
export function removeOperationLog(key: OperationKey): void {
  records.delete(key);
}
