/*
 * Runs the built bridge script in Node, with a `vm` context as the page and `ElectronPipes` in
 * place of Electron's IPC. `copyInto` imitates the copying between the two script contexts, so
 * errors lose their name and fields unless the bridge carries them across itself. The script is
 * loaded once, and the tests share its page, its pipes and the handlers on `messages`.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createContext, runInContext } from 'node:vm';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { receivePageMessages } from '../electron/receivePageMessages.ts';
import { buildBridge } from '../fixtures/buildBridge.ts';
import { ElectronPipes } from '../testing/electron/ElectronPipes.ts';

/** The page's own script context. */
const page = createContext({ console: { log() {}, warn() {}, trace() {}, debug() {}, error() {} } });
const pipes = new ElectronPipes();
const messages = receivePageMessages(pipes.ipcMain);
let folder: string;

/**
 * Gives the value of the last expression, as an object of the page's context.
 */
const inPage = (code: string): unknown => runInContext(code, page);

/** Copies a value into another script context as Electron does: of an error, only the message arrives. */
function copyInto(context: object, value: unknown): unknown {
  // The context that the value comes from: the arguments of a copied function travel back there,
  // against the direction of its result.
  const other = context === page ? globalThis : page;
  const copy = (inner: unknown) => copyInto(context, inner);
  // Evaluates the code in the receiving context, so that what it makes has the prototypes of that
  // context.
  const make = (code: string) =>
    context === page ? inPage(code) : Reflect.apply(Function(`return ${code}`), undefined, []);
  const makeError = make('message => new Error(message)');
  if (typeof value === 'function') {
    // The arguments cross as one list; the outer function is made in the receiving context.
    return make('call => (...args) => call(args)')((args: unknown[]) => {
      try {
        return copy(value(...args.map(argument => copyInto(other, argument))));
      } catch (error) {
        throw makeError(messageOf(error));
      }
    });
  }
  if (typeof value !== 'object' || value === null) return value;
  // Looks for `then`, as a promise of the other context is no instance of this one's `Promise`.
  if ('then' in value && typeof value.then === 'function') {
    return make('start => new Promise(start)')(
      (resolve: (result: unknown) => void, reject: (error: unknown) => void) =>
        Reflect.apply(Object(value).then, value, [
          (result: unknown) => resolve(copy(result)),
          (error: unknown) => reject(makeError(messageOf(error))),
        ]),
    );
  }
  // Lists become pairs too, and drop the index afterwards: `['a', 'b']` gives `[['0', 'a'], ['1',
  // 'b']]`, then a new list of 'a' and 'b'.
  const fields = Object.entries(value).map(([name, field]) => [name, copy(field)]);
  return make(Array.isArray(value) ? 'fields => fields.map(([, field]) => field)' : 'Object.fromEntries')(
    fields,
  );
}

/**
 * A thrown text or null has no message, and is turned into text itself.
 */
function messageOf(error: unknown): string {
  return String(Object(error).message ?? error);
}

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'velkor-bridge-'));
  const code = readFileSync(await buildBridge(folder), 'utf-8');
  const contextBridge = {
    // The function crosses as its source text, so it can use nothing from around its definition.
    executeInMainWorld: ({ func, args }: { func: unknown; args: unknown[] }) =>
      Reflect.apply(
        Object(inPage(`(${func})`)),
        undefined,
        args.map(argument => copyInto(page, argument)),
      ),
  };
  // A bridge script is given `require`, as Electron does.
  Function('require', code)(() => ({ contextBridge, ipcRenderer: pipes.ipcRenderer }));
});

afterAll(() => rmSync(folder, { recursive: true, force: true }));

// The first call isn't awaited, so it is caught only if it throws at once; the second covers a
// rejected promise.
test.each(['fail(false)', 'await fail(true)'])('an error keeps its name and fields: %s', async call => {
  // The checks run inside the page, where `Error` is that context's own, and the result leaves as
  // JSON, free of foreign prototypes.
  const caught = await inPage(`(async () => {
    try {
      ${call};
    } catch (error) {
      return JSON.stringify([error instanceof Error, error.name, error.message, error.code, error.details]);
    }
  })()`);
  expect(JSON.parse(String(caught))).toEqual([true, 'TypeError', 'No such thing', 'ENOENT', { path: '/x' }]);
});

test('requests, messages and callbacks pass', async () => {
  messages.handle('channel', (_event, question) => JSON.stringify(question));
  await expect(inPage(`ask('channel', { a: 1 })`)).resolves.toBe('{"a":1}');
  await expect(inPage(`ask('nobody')`)).rejects.toThrow('Nothing answers the requests on nobody');

  // Both are globals of the page, so that later pieces of code can reach them.
  inPage(`globalThis.heard = []; globalThis.registration = notes.listen(value => heard.push(value))`);
  pipes.page.send('note', 1);
  await vi.waitFor(() => expect(inPage('heard.join()')).toBe('1'));
  inPage('registration.dispose()');
  pipes.page.send('note', 2);

  const hear = vi.fn();
  messages.on('console', (_event, ...line) => hear(line));
  inPage(`console.warn('from', 'page')`);
  await vi.waitFor(() => expect(hear).toHaveBeenCalledWith(['warn', 'from', 'page']));
  // Checked after the console line has come through, which gives the second note time to arrive if
  // the listener were still there.
  expect(inPage('heard.join()')).toBe('1');
});

// The handler sends a note before it returns, so the page must have heard the note by the time its
// request resolves.
test('a reply doesn’t arrive before what was sent earlier', async () => {
  messages.handle('build', ({ sender }) => {
    sender.send('note', 'last line');
    return 'built';
  });
  const order = inPage(`(async () => {
    const order = [];
    notes.listen(line => order.push(line));
    order.push(await ask('build'));
    return order.join();
  })()`);
  await expect(order).resolves.toBe('last line,built');
});
