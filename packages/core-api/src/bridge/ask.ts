/*
 * Looks up an operation, turns the page's arguments into those that are sent, invokes its channel
 * and resolves with the typed answer.
 */
import type { Area, PageFunctionsOf } from './area.ts';
import { unwrap } from './envelope.ts';

type Invoke = (channel: string, ...args: unknown[]) => Promise<unknown>;

/** Makes one request of an area, and opens the reply's envelope. */
export function ask<A extends Area, Name extends keyof A['operations'] & keyof PageFunctionsOf<A> & string>(
  invoke: Invoke,
  area: A,
  name: Name,
  ...args: PageFunctionsOf<A>[Name] extends (...args: infer Args) => unknown ? Args : never
): PageFunctionsOf<A>[Name] extends (...args: never) => infer Result ? Result : never;
export function ask(invoke: Invoke, area: Area, name: string, ...args: unknown[]): Promise<unknown>;
export async function ask(invoke: Invoke, area: Area, name: string, ...args: unknown[]): Promise<unknown> {
  const operation = area.operations[name];
  // An unknown name ends here too, as `operation` is then undefined.
  if (operation?.kind !== 'request') throw new Error(`${name} is no request`);
  const values = operation.wire ? Reflect.apply(operation.wire, undefined, args) : args;
  const reply = await invoke(area.channel(name), ...values);
  // With `reply` declared, the answer is handed on as it came, and no envelope is opened.
  return operation.reply ? reply : unwrap(reply);
}
