import type { Handler, Operation, PageFunction } from './operation.ts';

/** Operations that one service, or a few near ones, answer. */
export interface Area<
  Operations extends Record<string, Operation> = Record<string, Operation>,
  FunctionPrefix extends string = string,
> {
  readonly operations: Operations;
  /** The request channel of an operation. */
  readonly channel: (operation: keyof Operations & string) => string;
  /** The channel on which the main process sends an event of a stream: the caller id, then what the listener gets. */
  readonly replyChannel: (operation: keyof Operations & string, event: string) => string;
  /** The service's method that answers an operation, where it has one that fits. */
  readonly method: (operation: keyof Operations & string) => string;
  readonly functionPrefix: FunctionPrefix;
}

/**
 * The operations' channels are the prefix, a colon and the operation's name; without a prefix just the name. A function
 * prefix is what the page's functions carry before that name: with `kubernetes`, `kubernetesGetUsers` is `getUsers`.
 */
export function area<Operations extends Record<string, Operation>, FunctionPrefix extends string = ''>(
  prefix: string,
  operations: Operations,
  functionPrefix?: FunctionPrefix,
): Area<Operations, FunctionPrefix>;
export function area(prefix: string, operations: Record<string, Operation>, functionPrefix = ''): Area {
  const method = (operation: string): string => {
    if (!functionPrefix || !operation.startsWith(functionPrefix)) return operation;
    const name = operation.slice(functionPrefix.length);
    return name.charAt(0).toLowerCase() + name.slice(1);
  };
  const channelOf = (name: string): string => (prefix && !name.includes(':') ? `${prefix}:${name}` : name);
  const channel = (operation: string): string => channelOf(operations[operation]?.name ?? method(operation));
  return {
    operations,
    functionPrefix,
    method,
    channel,
    replyChannel: (operation, event) => {
      const declared = operations[operation];
      const { family, replies } = declared?.kind === 'stream' ? declared.options : {};
      return replies?.[event] ?? `${family ? channelOf(family) : channel(operation)}-${event}`;
    },
  };
}

type MethodName<Name, FunctionPrefix extends string> = FunctionPrefix extends ''
  ? Name
  : Name extends `${FunctionPrefix}${infer Method}`
    ? Uncapitalize<Method>
    : Name;

/** The functions that the page gets from an area. */
export type PageFunctionsOf<A> =
  A extends Area<infer Operations> ? { [Name in keyof Operations]: PageFunction<Operations[Name]> } : never;

export type BridgedFunctionsOf<A> =
  A extends Area<infer Operations>
    ? {
        [Name in keyof Operations as Operations[Name] extends { kind: 'bridged' }
          ? Name
          : never]: PageFunction<Operations[Name]>;
      }
    : never;

/** The answers that the main process owes an area, as methods of a service. */
export type HandlersOf<A> =
  A extends Area<infer Operations, infer FunctionPrefix>
    ? {
        [Name in keyof Operations as [Handler<Operations[Name]>] extends [never]
          ? never
          : MethodName<Name, FunctionPrefix>]: Handler<Operations[Name]>;
      }
    : never;
