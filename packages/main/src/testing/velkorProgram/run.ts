/** The engine's program: `run.ts FOLDER ARGUMENTS…`, where the folder holds its state. */

import { spawn, spawnSync } from 'node:child_process';
import { appendFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { changeState, folderOf, type ProgramMachine, readState, socketOf } from './ProgramState.ts';

const [folder = '', ...args] = process.argv.slice(2);
const provider = process.env.CONTAINERS_MACHINE_PROVIDER;
const MEBIBYTE = 2 ** 20;
const GIBIBYTE = 2 ** 30;

/** What a machine's shell finds of the commands that need a whole system. */
const SHELL_COMMANDS = 'sudo() { "$@"; }; update-ca-trust() { :; }; systemctl() { :; };';

function fail(words: string): never {
  process.stderr.write(`Error: ${words}\n`);
  process.exit(125);
}

/**
 * The default name holds only for an argument that is left out, as with a bare `machine start`.
 * Callers need no check of their own, since an unknown name ends the process in `fail`.
 */
function findMachine(name = 'velkor-machine-default'): ProgramMachine {
  const machine = readState(folder).machines.find(({ Name }) => Name === name);
  return machine ?? fail(`${name}: VM does not exist`);
}

/**
 * An unknown name changes a throwaway object and so nothing, without an error; callers look the
 * machine up with `findMachine` first.
 */
function changeMachine(name: string, change: Partial<ProgramMachine>): void {
  changeState(folder, ({ machines }) => {
    Object.assign(machines.find(({ Name }) => Name === name) ?? {}, change);
  });
}

const configurationOf = (name: string): string => join(folderOf(folder, name), `${name}.json`);

/** The options that `init` and `set` have in common, as they are kept. */
function readOptions(words: string[]) {
  // parseArgs is strict unless told otherwise and throws on options that aren't listed.
  // `--rootful` and `--import-native-ca` may carry a value, which a boolean option can't, so
  // `takeFlag` has to take them out of the words before this runs.
  const { values, positionals } = parseArgs({
    args: words,
    allowPositionals: true,
    options: {
      cpus: { type: 'string' },
      memory: { type: 'string' },
      'disk-size': { type: 'string' },
      image: { type: 'string' },
      'image-path': { type: 'string' },
      playbook: { type: 'string' },
      now: { type: 'boolean' },
      'user-mode-networking': { type: 'boolean' },
    },
  });
  // Holds only the options that were given, so that spreading it leaves the defaults of `init` and
  // the kept values of `set` alone. `--memory 2048` becomes 2048 × 2^20, kept as the string
  // "2147483648".
  const sizes: Partial<ProgramMachine> = {};
  if (values.cpus) sizes.CPUs = Number(values.cpus);
  if (values.memory) sizes.Memory = String(Number(values.memory) * MEBIBYTE);
  if (values['disk-size']) sizes.DiskSize = String(Number(values['disk-size']) * GIBIBYTE);
  return { values, sizes, name: positionals[0] ?? 'velkor-machine-default' };
}

/** Takes a flag that may have a value, `--rootful` or `--rootful=false`, out of the words. */
function takeFlag(words: string[], flag: string): boolean | undefined {
  // Three results: undefined without the flag, false for `--rootful=false`, true for its other
  // forms. The splice changes the caller's array, so the words that are left can go to
  // `readOptions`.
  const index = words.findIndex(word => word === flag || word.startsWith(`${flag}=`));
  return index < 0 ? undefined : !words.splice(index, 1)[0]?.endsWith('=false');
}

async function startMachine(name: string): Promise<void> {
  if (findMachine(name).Running) fail(`unable to start "${name}": VM already running or starting`);
  // The engine is this same program, started again with `serve`. Detached, without shared streams
  // and unreferenced, it lives on when this command ends.
  const engine = spawn(process.execPath, [process.argv[1] ?? '', folder, 'serve', name], {
    detached: true,
    stdio: 'ignore',
  });
  engine.unref();
  while (!existsSync(socketOf(folder, name))) await sleep(20);
  changeMachine(name, { Running: true });
  console.log(`Machine "${name}" started successfully`);
}

function stopMachine(name: string): void {
  findMachine(name);
  const file = join(folder, 'processes', name);
  if (existsSync(file)) {
    try {
      process.kill(Number(readFileSync(file, 'utf-8')));
    } catch {
      // The engine has crashed.
    }
  }
  // A socket left behind would end the wait in `startMachine` before the new engine is up, as in a
  // restart.
  rmSync(socketOf(folder, name), { force: true });
  changeMachine(name, { Running: false });
  console.log(`Machine "${name}" stopped successfully`);
}

async function initMachine(words: string[]): Promise<void> {
  const Rootful = takeFlag(words, '--rootful') ?? false;
  const ImportNativeCA = takeFlag(words, '--import-native-ca') ?? false;
  const { values, sizes, name } = readOptions(words);
  if (readState(folder).machines.some(({ Name }) => Name === name)) fail(`${name}: VM already exists`);
  mkdirSync(join(folderOf(folder, name), 'etc', 'containers', 'registries.conf.d'), { recursive: true });
  writeFileSync(configurationOf(name), JSON.stringify({ ImportNativeCA }));
  // `sizes` is spread last, so `--cpus 4` replaces the 2 while memory and disk keep their
  // defaults. The port is worked out before the push: the first machine gets 40000, the second
  // 40001.
  changeState(folder, state => {
    state.machines.push({
      Name: name,
      CPUs: 2,
      Memory: String(2 * GIBIBYTE),
      DiskSize: String(100 * GIBIBYTE),
      Running: false,
      Starting: false,
      VMType: provider ?? 'qemu',
      Port: 40000 + state.machines.length,
      RemoteUsername: 'core',
      IdentityPath: join(folder, 'machine-key'),
      UserModeNetworking: values['user-mode-networking'] ?? false,
      Rootful,
      ...sizes,
    });
    // Only an empty default is filled, so later machines leave an existing choice alone. A rootful
    // machine named `dev` makes it `dev-root`.
    state.defaultConnection ||= Rootful ? `${name}-root` : name;
  });
  if (values.now) await startMachine(name);
}

function listConnections(): object[] {
  const { machines, connections, defaultConnection } = readState(folder);
  const ofMachines = machines.flatMap(({ Name, Port, RemoteUsername, IdentityPath: Identity }) => [
    { Name, URI: `ssh://${RemoteUsername}@127.0.0.1:${Port}/run/user/1000/velkor/velkor.sock`, Identity },
    { Name: `${Name}-root`, URI: `ssh://root@127.0.0.1:${Port}/run/velkor/velkor.sock`, Identity },
  ]);
  return [...ofMachines.map(connection => ({ ...connection, IsMachine: true })), ...connections].map(
    connection => ({ ...connection, Default: connection.Name === defaultConnection }),
  );
}

/** Runs a command in a shell that has the machine's own `/etc`. */
function runInMachine(name: string, command: string): void {
  if (!findMachine(name).Running) fail(`vm "${name}" is not running`);
  // After `bash -c script` the next two words become `$0`, the machine's `etc` folder, and `$1`,
  // the command. Handed over as arguments, they need no quoting inside the script.
  const script = `mount --bind "$0" /etc && ${SHELL_COMMANDS} eval "$1"`;
  // Mounting takes root's rights; another user gets them within a user namespace of its own.
  // `--mount` keeps the bind over `/etc` out of sight of the rest of the system.
  const asRoot = process.getuid?.() === 0 ? [] : ['--user', '--map-root-user'];
  const shell = [...asRoot, '--mount', 'bash', '-c', script, join(folderOf(folder, name), 'etc'), command];
  // The status is null when a signal ended the shell or `unshare` couldn't be started; that counts
  // as 1.
  process.exitCode = spawnSync('unshare', shell, { stdio: 'inherit' }).status ?? 1;
}

const print = (value: unknown): void => console.log(JSON.stringify(value));

/** By the first words of the command; the others are handed over. */
const commands: Record<string, (...words: string[]) => void | Promise<void>> = {
  '--version': () => console.log(`velkor version ${readState(folder).version}`),
  info: () => print({ host: { arch: 'amd64', cpus: 4 }, version: { Version: readState(folder).version } }),

  'machine list': () => {
    const { machines, defaultConnection } = readState(folder);
    const shown = machines.filter(({ VMType }) => !provider || provider === VMType);
    print(
      shown.map(({ Rootful, ...machine }) => ({
        ...machine,
        Default: defaultConnection.replace(/-root$/, '') === machine.Name,
      })),
    );
  },
  'machine inspect': (...words) => {
    const { Name, Rootful } = findMachine(words.at(-1));
    if (words[0] === '--format') return console.log(socketOf(folder, Name));
    print([{ Name, Rootful, ConfigDir: { Path: folderOf(folder, Name) } }]);
  },
  'machine init': (...words) => initMachine(words),
  'machine start': name => startMachine(findMachine(name).Name),
  'machine stop': name => stopMachine(findMachine(name).Name),
  'machine restart': async name => {
    const { Name } = findMachine(name);
    stopMachine(Name);
    await startMachine(Name);
  },
  'machine set': (...words) => {
    const Rootful = takeFlag(words, '--rootful');
    const ImportNativeCA = takeFlag(words, '--import-native-ca');
    const { sizes, name } = readOptions(words);
    if (findMachine(name).Running) fail(`unable to change settings of "${name}": VM is running`);
    // Without the flag `Rootful` is left out, since an undefined value would overwrite the kept
    // one.
    changeMachine(name, Rootful === undefined ? sizes : { ...sizes, Rootful });
    if (ImportNativeCA !== undefined) {
      writeFileSync(configurationOf(name), JSON.stringify({ ImportNativeCA }));
    }
  },
  'machine rm': (...words) => {
    const { Name, Running } = findMachine(words.at(-1));
    if (Running) stopMachine(Name);
    changeState(folder, state => {
      state.machines = state.machines.filter(machine => machine.Name !== Name);
    });
    rmSync(folderOf(folder, Name), { recursive: true });
  },
  'machine ssh': (...words) => {
    // The last word is the command and the first of the rest the name, so a single word runs in
    // the default machine.
    const command = words.pop() ?? '';
    runInMachine(findMachine(words[0]).Name, command);
  },

  'system connection list': () => print(listConnections()),
  'system connection default': (name = '') => {
    changeState(folder, state => {
      state.defaultConnection = name;
    });
  },
  'system service': async () => {
    const { serveEngine } = await import('./serveEngine.ts');
    const runtimeFolder = process.env.XDG_RUNTIME_DIR || `/run/user/${process.getuid?.()}`;
    await serveEngine(folder, 'service', join(runtimeFolder, 'velkor', 'velkor.sock'));
  },

  /** A machine's engine; no command of the real program. */
  serve: async (name = '') => {
    const { serveEngine } = await import('./serveEngine.ts');
    await serveEngine(folder, name, socketOf(folder, name));
  },
};

// Logged before the failures are looked up, so calls that are made to fail are on record too.
// `serve` is left out because the program itself makes that call.
if (args[0] !== 'serve') appendFileSync(join(folder, 'calls'), `${JSON.stringify({ args, provider })}\n`);
const line = args.join(' ');
/**
 * A failure is found by the beginning of the line: one for `machine start` also hits `machine
 * start dev`.
 */
const failure = Object.entries(readState(folder).failures).find(([start]) => line.startsWith(start));
if (failure) fail(failure[1]);
/**
 * The added spaces make whole words match: `machine start dev` finds `machine start`, `machine
 * starts` doesn't. Its two words are then cut off, which leaves `dev` as the argument.
 */
const command = Object.keys(commands).find(start => `${line} `.startsWith(`${start} `));
if (!command) fail(`unrecognized command \`velkor ${line}\``);
await commands[command]?.(...args.slice(command.split(' ').length));
