/** Takes the place of `@velkor-desktop/api` in tests: the members of the fake that was started last. */

import type { Namespaces } from './ApiMembers.ts';
import { FakeApi, type FakeApiOptions } from './FakeApi.ts';

export { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
export { Disposable } from '@velkor-desktop/core-api/events/Disposable';
export { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
export { TelemetryTrustedValue } from '@velkor-desktop/core-api/telemetry-trusted-value';
export { Uri } from '@velkor-desktop/core-api/uri';
export * from '../constants.ts';

/**
 * There is a fake from the time of import, so the namespaces below can be used before
 * `startFakeApi` is called.
 */
let current = new FakeApi();

/** Begins anew, with a fake that knows nothing of earlier tests. */
export function startFakeApi(options?: FakeApiOptions): FakeApi {
  current = new FakeApi(options);
  return current;
}

/**
 * An extension imports a namespace once and keeps it, while the fake changes from test to test.
 * The proxy therefore holds no members and looks `current` up at each access. A member read
 * earlier and stored in a variable still belongs to the fake of that time.
 */
function members<Name extends keyof Namespaces>(name: Name): Namespaces[Name] {
  const target: Namespaces[Name] = Object.create(null);
  return new Proxy(target, {
    get: (_target, member) => current.get(name, String(member)),
    // The result of `current.set` is also the trap's result: were it falsy, the assignment would
    // throw a `TypeError` in strict code, which modules are.
    set: (_target, member, value) => current.set(name, String(member), value),
  });
}

export const version = '1.0.0';
export const apiVersion = '0.0.1';

export const authentication = members('authentication');
export const cli = members('cli');
export const commands = members('commands');
export const configuration = members('configuration');
export const containerEngine = members('containerEngine');
export const context = members('context');
export const env = members('env');
export const extensions = members('extensions');
export const fs = members('fs');
export const imageChecker = members('imageChecker');
export const kubernetes = members('kubernetes');
export const navigation = members('navigation');
export const net = members('net');
/**
 * Inside this module the name hides Node's global `process`, as `window` below would a browser's.
 */
export const process = members('process');
export const provider = members('provider');
export const proxy = members('proxy');
export const registry = members('registry');
export const tray = members('tray');
export const window = members('window');
