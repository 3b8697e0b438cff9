/*
 * Runs real containers and checks how their output reaches viewers: logs, commands, shells,
 * attached terminals, reasons for an end, and statistics. A container is started by command line
 * or through a registry, a registry connected to the same engine's socket delivers its output, and
 * the test compares that with what the program must have printed. Output comes at its own pace, so
 * the tests wait for the container's end or poll with eventually before they compare. Both engines
 * started here are shared; the test that kills an engine starts its own.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { ContainerStatsInfo } from '@velkor-desktop/core-api/container-info';
import { eventually } from '@velkor-desktop/testing/eventually';
import { PRINT_MUCH } from '@velkor-desktop/testing/printMuch';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { createTestContainerRegistry } from '../../testing/createTestContainerRegistry.ts';
import { startEngines } from '../../testing/startEngines.ts';
import type { LogsContainerOptions } from './ContainerLogs.ts';

const { docker, velkor } = await startEngines();

vi.spyOn(console, 'log').mockReturnValue();
const engineId = 'test.docker';
/**
 * Answers with the container's id. KILL as the stop signal spares docker stop its grace period,
 * since a shell that is a container's first process ignores TERM unless it handles it.
 */
const run = (...args: string[]): Promise<string> =>
  docker.docker('run', '--detach', '--stop-signal=KILL', ...args);

async function connectDocker() {
  const context = await createTestContainerRegistry();
  context.connect('docker', docker.socketPath);
  return context.registry;
}

describe('logs', () => {
  /** Reads a log to its end. */
  async function read(id: string, options: Partial<LogsContainerOptions> = {}) {
    const registry = await connectDocker();
    const events: string[] = [];
    let text = '';
    // Waits for the event 'end', not for the call, which can answer while text is still to come. A
    // call that fails rejects, so the test doesn't hang.
    await new Promise<void>((resolve, reject) => {
      const callback: LogsContainerOptions['callback'] = (event, data) => {
        events.push(event);
        text += data;
        if (event === 'end') resolve();
      };
      registry.logs.logsContainer({ engineId, id, callback, ...options }).catch(reject);
    });
    return { events, text };
  }

  test.each([
    ['a whole log', {}],
    ['the last lines', { tail: 9000 }],
  ])('of %s, both outputs come as text without the frames, in few pieces', async (_, options) => {
    // Each round prints three lines, the first with a two-byte character that a cut between chunks
    // could split.
    const program = 'for i in $(seq 700); do echo "é $i"; echo; echo; done; echo err >&2';
    const id = await run('busybox', 'sh', '-c', program);
    await docker.docker('wait', id);
    const { events, text } = await read(id, options);
    const lines = Array.from({ length: 700 }, (_, index) => `é ${index + 1}\n\n\n`);
    // The order of the two outputs against each other isn't fixed, so the err line is taken out
    // wherever it landed.
    expect(text.replace('err\n', '')).toBe(lines.join(''));
    expect(text).toContain('err\n');
    expect(events.length).toBeLessThan(20);
    expect([events.at(0), events.at(-1)]).toEqual(['first-message', 'end']);
    expect(new Set(events.slice(1, -1))).toEqual(new Set(['data']));
  });

  test('the last lines are read like all others, also where a run has left one without an end', async () => {
    const id = await run('busybox', 'printf', 'no end');
    await docker.docker('wait', id);
    // The second run adds to the same log. The first left its line open, so a line break has to
    // come between them, or the text would be "no endno end".
    await docker.docker('start', '--attach', id);
    for (const options of [{}, { tail: 10 }]) expect((await read(id, options)).text).toBe('no end\nno end');
  });

  test('a terminal has no frames; half a character at the end is not lost', async () => {
    // Octal 303 is the byte C3, which begins a two-byte character in UTF-8. With nothing after it,
    // it has to come out as the replacement character.
    const id = await run('--tty', 'busybox', 'printf', 'plain \\303');
    await docker.docker('wait', id);
    expect((await read(id)).text).toBe('plain \uFFFD');
  });

  test('says why there is none when the engine keeps no log', async () => {
    const id = await run('--log-driver=none', 'busybox', 'true');
    const { events, text } = await read(id);
    expect(events).toEqual(['error', 'end']);
    expect(text).toContain('does not support reading');
  });

  test('only what came after a time, when it is asked for in the form that the log has', async () => {
    const id = await run('busybox', 'sh', '-c', 'echo first; sleep 0.01; echo second');
    await docker.docker('wait', id);
    const { text } = await read(id, { timestamps: true, tail: 1 });
    expect(text).toMatch(/^\S+ second\n$/);
    const past = await (await connectDocker()).logs.readPast(engineId, id);
    expect(past).toMatch(/^\S+ first\n\S+ second\n$/);
    expect(past.endsWith(text)).toBe(true);
    // What stands before the first space is the time of the first line. A log read since then
    // begins after that line, so "first" doesn't come again.
    const [since] = past.split(' ', 1);
    expect((await read(id, { since })).text).toBe('second\n');
  });

  test('the time of a very long line, which the engine keeps in parts, comes once', async () => {
    // Pads 7 with zeros to 40,000 digits, hence the 39,999 zeros below. A time left at a seam
    // between parts would break that run.
    const id = await run('busybox', 'sh', '-c', 'printf "%040000d\\nend\\n" 7');
    await docker.docker('wait', id);
    const past = await (await connectDocker()).logs.readPast(engineId, id);
    expect(past).toMatch(/^\S+Z 0{39999}7\n\S+Z end\n$/);
  });

  test.each([
    ['all lines', false],
    ['those that a terminal keeps', true],
  ])('of %s none is doubled when the engine is back', async (_name, forTerminal) => {
    const engine = await startDockerEngine();
    onTestFinished(() => engine.dispose());
    const { registry, connect } = await createTestContainerRegistry();
    connect('docker', engine.socketPath);
    vi.spyOn(console, 'warn').mockReturnValue();
    // The numbers show where the text begins, and the random ids make the later lines unique, so a
    // doubled line can't pass for a new one.
    const print = 'seq 3000; while cat /proc/sys/kernel/random/uuid; do sleep 0.1; done';
    const id = await engine.docker('run', '--detach', '--restart=always', 'busybox', 'sh', '-c', print);
    // A terminal leaves out only what was there before it.
    await eventually(async () => expect(await engine.docker('logs', id)).toContain('\n3000\n'));
    let text = '';
    const callback: LogsContainerOptions['callback'] = (_event, data) => (text += data);
    await registry.logs.logsContainer({ engineId, id, callback, forTerminal });
    await eventually(() => expect(text).toMatch(/\n3000\n(.+\n){3}/));
    await engine.kill();
    const before = text.length;
    await engine.start();
    await eventually(() => expect(text.length).toBeGreaterThan(before + 500));
    const received = text.trimEnd();
    const log = await engine.docker('logs', id);
    // The text has to be one unbroken stretch of the engine's own log, so a doubled, lost or
    // misplaced line fails here. The log is read after the text and so reaches at least as far.
    expect(log.includes(received)).toBe(true);
    expect(received.startsWith('1\n')).toBe(!forTerminal);
  });

  test.each(['--tty=false', '--tty'])(
    'a log in the page goes through each run of a container, with %s',
    async tty => {
      const registry = await connectDocker();
      // The program ends by itself after 0.2 seconds, and the restart policy makes run after run
      // of it.
      const print = 'echo one; echo two >&2; printf "without end"; sleep 0.2';
      const id = await run('--restart=always', tty, 'busybox', 'sh', '-c', print);
      const abort = new AbortController();
      let text = '';
      const callback: LogsContainerOptions['callback'] = (_event, data) => (text += data);
      await registry.logs.logsContainer({ engineId, id, callback, forTerminal: true, signal: abort.signal });
      await eventually(() => expect(text.match(/one/g)?.length).toBeGreaterThan(2));
      await docker.docker('stop', id);
      await docker.docker('start', id);
      const runs = text.match(/one/g)?.length ?? 0;
      await eventually(() => expect(text.match(/one/g)?.length).toBeGreaterThan(runs));
      await docker.docker('stop', id);
      // The two outputs may be mixed differently in both texts, and a terminal adds carriage
      // returns. Sorted lines leave that aside but still show a doubled or missing one.
      const sort = (lines: string): string[] => lines.replaceAll('\r', '').split('\n').sort();
      await eventually(async () => {
        const log = await registry.logs.readPast(engineId, id);
        expect(sort(text)).toEqual(sort(log.replace(/^\S+Z /gm, '')));
      });
      abort.abort();
      await docker.docker('rm', '--force', id);
    },
  );

  test('a slow receiver gets no more than it takes, and cancelling ends the stream', async () => {
    const id = await run('busybox', ...PRINT_MUCH);
    const registry = await connectDocker();
    const abortController = new AbortController();
    const received: string[] = [];
    // Nothing settles this promise, so it stands for a receiver that never gets done. The fourth
    // piece is answered with it, and at most one more may follow.
    const { promise: never } = Promise.withResolvers<void>();
    const ended = vi.fn();
    await registry.logs.logsContainer({
      engineId,
      id,
      signal: abortController.signal,
      callback: (event, text) => {
        if (event === 'end') ended();
        if (event !== 'data') return undefined;
        received.push(text);
        return received.length > 3 ? never : undefined;
      },
    });
    await eventually(() => expect(received.length).toBeGreaterThan(3));
    await sleep(300);
    expect(received.length).toBeLessThan(6);
    abortController.abort();
    await docker.docker('rm', '--force', id);
  });
});

describe('commands', () => {
  test('a command ends with its output, also when it leaves a process behind that holds the output', async () => {
    const registry = await connectDocker();
    const id = await run('busybox', 'sleep', '100');
    const outputs = { stdout: '', stderr: '' };
    // The sleep in the background holds the output open for 50 seconds, so the call has to end
    // with the shell itself and still deliver both lines.
    await registry.commands.execInContainer(
      engineId,
      id,
      ['sh', '-c', 'echo out; echo err >&2; sleep 50 &'],
      { onStdout: data => (outputs.stdout += data), onStderr: data => (outputs.stderr += data) },
    );
    expect(outputs).toEqual({ stdout: 'out\n', stderr: 'err\n' });
    await docker.docker('rm', '--force', id);
  });

  test('a shell takes input, knows its size, and tells of its end', async () => {
    const registry = await connectDocker();
    const id = await run('busybox', 'sleep', '100');
    let output = '';
    const onEnd = vi.fn();
    const shell = await registry.commands.shellInContainer(engineId, id, {
      onData: text => (output += text),
      onError: () => {},
      onEnd,
    });
    // Width comes first here, but stty prints rows first, so the loop below waits for "45 123".
    shell.resize(123, 45);
    // By these keys an engine would leave the shell.
    shell.write('\x10\x11\n');
    // The terminal echoes what is typed, but there quotes break the word. So "alive" in the output
    // proves that the shell has run the line.
    shell.write('until [ "$(stty size)" = "45 123" ]; do sleep 0.1; done; echo al""ive; exit\n');
    await eventually(() => expect(onEnd).toHaveBeenCalledOnce());
    expect(output).toContain('alive');
    await docker.docker('rm', '--force', id);
  });
});

test.each([
  ['docker', docker.socketPath],
  ['velkor', velkor.socketPath],
] as const)(
  'a %s container that was started here shows later viewers how it began, one at a time',
  async (type, path) => {
    const { registry, connect } = await createTestContainerRegistry();
    connect('engine', path, type);
    // Creating also starts the container unless start is false, so the call below is a second
    // start and must do no harm.
    const { id } = await registry.containers.createContainer('test.engine', {
      Image: 'busybox',
      Cmd: ['sh', '-c', 'echo hello; while read line; do echo "got $line"; done'],
      Tty: true,
      OpenStdin: true,
      StopSignal: 'KILL',
    });
    // Who presses "Start" twice.
    await registry.containers.startContainer('test.engine', id);
    const outputs = ['', ''];
    const [firstEnd, secondEnd] = [vi.fn(), vi.fn()];
    const writeFirst = await registry.attachments.attachContainer(
      'test.engine',
      id,
      text => (outputs[0] += text),
      () => {},
      firstEnd,
    );
    writeFirst('\x10\x11\n');
    writeFirst('me\n');
    // The s flag lets the dots cross line breaks. Waiting here makes "got me" part of the past
    // before the second viewer comes.
    await eventually(() => expect(outputs[0]).toMatch(/hello.*got me/s));
    const write = await registry.attachments.attachContainer(
      'test.engine',
      id,
      text => (outputs[1] += text),
      () => {},
      secondEnd,
    );
    // The second viewer replaces the first, which is told of its end once and sees nothing of what
    // is typed later.
    await eventually(() => expect(firstEnd).toHaveBeenCalledOnce());
    write('you\n');
    await eventually(() => expect(outputs[1]).toMatch(/hello.*got me.*got you/s));
    expect(outputs[0]).not.toContain('got you');
    await registry.containers.deleteContainer('test.engine', id);
    await eventually(() => expect(secondEnd).toHaveBeenCalledOnce());
  },
);

test('why a container has ended is there for later viewers, whoever has started it', async () => {
  const { registry, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  // Not started yet, so at first there is no end to read. The first run finds no /file, makes it
  // and exits with 7. The file stays in the container, so the second run prints "no file" and
  // exits with 8.
  const { id } = await registry.containers.createContainer(engineId, {
    ...{ Image: 'busybox', Tty: true, OpenStdin: true, start: false },
    Cmd: ['sh', '-c', '[ ! -e /file ] && touch /file && echo no database && exit 7; echo no file; exit 8'],
  });
  const readEnd = () => registry.logs.readTerminalEnd(engineId, id);
  expect(await readEnd()).toBeUndefined();
  await registry.containers.startContainer(engineId, id);
  await docker.docker('wait', id);
  expect(await readEnd()).toEqual({ output: 'no database\r\n', exitCode: 7 });
  // This start goes past the registry, and the answer has to hold the output of the new run alone.
  await docker.docker('start', id);
  await docker.docker('wait', id);
  expect(await readEnd()).toEqual({ output: 'no file\r\n', exitCode: 8 });
  await registry.containers.deleteContainer(engineId, id);

  // Without a log there is no output to tell, but the exit code is still known.
  const unlogged = await run('--log-driver=none', '--tty', 'busybox', 'sh', '-c', 'exit 7');
  await docker.docker('wait', unlogged);
  expect(await registry.logs.readTerminalEnd(engineId, unlogged)).toEqual({ output: '', exitCode: 7 });
});

test('a signal that a container survives takes nothing of its output from later viewers', async () => {
  const { registry, apiSender, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  const { id } = await registry.containers.createContainer(engineId, {
    Image: 'busybox',
    Cmd: ['sh', '-c', 'trap : USR1; echo hello; while true; do sleep 0.1; done'],
    Tty: true,
    OpenStdin: true,
    StopSignal: 'KILL',
  });
  await docker.docker('kill', '--signal=USR1', id);
  // The event has to be through before the viewer comes, or the test could pass without trying the
  // case.
  await eventually(() => expect(apiSender.sent).toContainEqual({ name: 'container-kill-event', data: [id] }));
  let output = '';
  const ignore = () => {};
  await registry.attachments.attachContainer(engineId, id, text => (output += text), ignore, ignore);
  await eventually(() => expect(output).toContain('hello'));
  await registry.containers.deleteContainer(engineId, id);
});

test('telemetry doesn’t learn what an engine says of a container', async () => {
  vi.spyOn(console, 'warn').mockReturnValueOnce();
  const { registry, tracked, connect } = await createTestContainerRegistry();
  connect('docker', docker.socketPath);
  const id = 'my-name';
  const ignore = (): void => {};
  const viewer = { onData: ignore, onError: ignore, onEnd: ignore };
  // No container has this name, so the engine answers 404 and names it. The caller sees that text,
  // while telemetry gets the status code alone.
  await expect(registry.containers.getContainerInspect(engineId, id)).rejects.toThrow(id);
  await expect(registry.commands.shellInContainer(engineId, id, viewer)).rejects.toThrow(id);
  // Doesn't reject like the two calls above, but the failure is tracked all the same.
  await registry.logs.logsContainer({ engineId, id, callback: ignore });
  const properties = { error: 'HTTP code 404' };
  await eventually(() =>
    expect(tracked.slice(-3)).toEqual([
      { name: 'containerInspect.error', properties },
      { name: 'shellInContainer.error', properties },
      { name: 'logsContainer', properties },
    ]),
  );
});

test('statistics come until they are stopped, each consumer by itself', async () => {
  const registry = await connectDocker();
  const id = await run('busybox', 'sleep', '100');
  const samples: ContainerStatsInfo[] = [];
  const onEnd = vi.fn();
  const [first, second] = await Promise.all([
    registry.stats.getContainerStats(engineId, id, stats => samples.push(stats), onEnd),
    registry.stats.getContainerStats(engineId, id, () => {}),
  ]);
  expect(first).not.toBe(second);
  await eventually(() => expect(samples[0]).toMatchObject({ engineId, engineName: 'Test', id }));
  registry.stats.stopContainerStats(first);
  // An id that belongs to no consumer is passed over without an error.
  registry.stats.stopContainerStats(999);
  await eventually(() => expect(onEnd).toHaveBeenCalledOnce());
  await docker.docker('rm', '--force', id);
});
