/*
 * Tests the setup scripts from outside, by running them in child processes and comparing their
 * exit codes and output. Most tests build a small copy of the project with marks of an earlier
 * installation, put shell scripts in the place of npm and system tools at the front of PATH, and
 * pretend another platform, user or Node.js version. So nothing is really installed there, and the
 * real node_modules stays as it is. The last tests go through the commands of package.json
 * themselves.
 */
import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { chmod, cp, mkdir, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { findNode, node, root } from './setup.mjs';

/**
 * Never rejects, so that a test can compare a failure like any other result. The code is the exit
 * code, but a string such as ENOENT where the program couldn't be started. The errors come after
 * the whole output, whatever the order in which they were written.
 */
const run = (program, args, options) =>
  new Promise(resolve => {
    execFile(program, args, options, (error, output, errors) =>
      resolve({ code: error ? error.code : 0, output: output + errors }),
    );
  });

/** Fails to ask the registry, and says what else it is asked to do. */
const NPM = `#!/bin/sh
if [ "$1" = ping ]; then echo "npm error code $FAILURE" >&2; exit 1; fi
echo "npm $@"`;

/** A copy of the project whose packages the given Node.js has installed, with an `npm` of its own. */
async function createProject(version) {
  const folder = await createTemporaryFolder();
  // Copied and not linked: setup.mjs finds the root from its own path, and Node.js would follow a
  // link back to the real project.
  for (const name of ['scripts', 'package-lock.json']) {
    await cp(join(root, name), join(folder, name), { recursive: true });
  }
  await symlink(join(root, 'packages'), join(folder, 'packages'));
  // The same place below the copy as in the project, such as node_modules/node-linux-x64/bin/node.
  // An empty file will do, since installPackages only asks whether it exists.
  const ownNode = join(folder, relative(root, node));
  await mkdir(dirname(ownNode), { recursive: true });
  await writeFile(ownNode, '');
  // Has to be formed as in installPackages. As the lock matches, only the version and the presence
  // of the application's Node.js decide whether npm is run.
  const lock = createHash('sha256').update(await readFile(join(root, 'package-lock.json')));
  await writeFile(join(folder, 'node_modules', '.installed-lock'), lock.digest('hex'));
  await writeFile(join(folder, 'node_modules', '.installed-with'), version);
  await writeFile(join(folder, 'npm'), NPM);
  await chmod(join(folder, 'npm'), 0o755);
  return folder;
}

function install(folder, { FAILURE = 'E404', platform = process.platform } = {}) {
  // The platform is changed before the import, because setup.mjs works out the path of the
  // application's Node.js while it loads.
  const program = `Object.defineProperty(process, 'platform', { value: '${platform}' });
import('./scripts/setup.mjs').then(({ installPackages }) => installPackages())`;
  const env = { ...process.env, FAILURE, PATH: `${folder}:${process.env.PATH}` };
  // Runs on the Node.js of the tests, as the one in the copy is an empty file.
  return run(process.execPath, ['-e', program], { cwd: folder, env });
}

// E404 is a refusal by a registry that is there, so npm may use the network. EAI_AGAIN has no
// three digits after its E and counts as no connection, which adds --offline. A supported version
// with the right lock asks npm nothing.
test.each([
  ['v18.19.0', 'E404', /^Installing the npm packages…\nnpm ci --ignore-scripts .*\n$/],
  ['v18.19.0', 'EAI_AGAIN', /can't be reached .*\nnpm ci .* --offline\n$/],
  ['v22.12.0', 'EAI_AGAIN', /^$/],
])('packages that Node.js %s has installed; npm’s registry: %s', async (version, FAILURE, expected) => {
  const folder = await createProject(version);
  expect(await install(folder, { FAILURE })).toEqual({ code: 0, output: expect.stringMatching(expected) });
  // The first start has written both marks, now with the version that runs the tests, so the
  // second one returns before any output.
  expect(await install(folder, { FAILURE })).toEqual({ code: 0, output: '' });
});

test.each([
  ['linux', 'x64'],
  ['linux', 'arm64'],
  ['darwin', 'x64'],
  ['darwin', 'arm64'],
  ['win32', 'x64'],
])('npm has the application’s Node.js for %s on %s', async (system, processor) => {
  const { packages } = JSON.parse(await readFile(join(root, 'package-lock.json'), 'utf-8'));
  const program = relative(root, findNode(system, processor));
  // The lock file names each package by its folder: node_modules/node-win-x64/bin/node.exe, say,
  // leads to the entry node_modules/node-win-x64, whose program must be bin/node.exe.
  const { os, cpu, bin, integrity } = packages[dirname(dirname(program))];
  expect([os, cpu, bin.node]).toEqual([system, processor, relative(dirname(dirname(program)), program)]);
  expect(integrity).toMatch(/^sha512-/);
});

test('each start says that npm couldn’t install the application’s Node.js, and tries again', async () => {
  const folder = await createProject(process.version);
  await rm(join(folder, relative(root, node)));
  for (const _start of ['first', 'second']) {
    const output = expect.stringMatching(/\nnpm ci .*\nnpm couldn't install node-/);
    expect(await install(folder)).toEqual({ code: 1, output });
  }
});

test('on Windows the next start doesn’t run on a program that npm has to delete', async () => {
  const folder = await createProject('none');
  const programs = join(folder, 'node_modules', '.bin');
  await mkdir(programs);
  for (const name of ['node', 'node.cmd', 'node.ps1', 'tsc']) await writeFile(join(programs, name), '');
  // On the pretended system installPackages looks for node.exe in another package, which
  // createProject hasn't made.
  const own = join(folder, relative(root, findNode('win32', process.arch)));
  await mkdir(dirname(own), { recursive: true });
  await writeFile(own, '');
  // With a shell on Windows, Node.js calls cmd.exe with /d /s /c and the whole command in quotes,
  // which is the fourth argument. The first eval takes the quotes away, the second runs the
  // command.
  await writeFile(join(folder, 'cmd.exe'), '#!/bin/sh\neval eval "$4"', { mode: 0o755 });
  expect(await install(folder, { platform: 'win32' })).toMatchObject({ code: 0 });
  await expect(readdir(programs)).resolves.toEqual(['tsc']);
});

/** Runs a program, which can't write in a folder then, not even as root. */
const CLOSE = `unshare --user --map-root-user --mount sh -c '
mount --bind "$0" "$0" && mount -o remount,bind,ro "$0" && exec "$@"' "$@"`;

// The old version keeps installPackages from returning early, so that it gets to the check of the
// folders and ends with 1. Electron can be done without: downloadElectron only says why, and the
// code stays 0.
test.each([
  ['the packages', 'setup.mjs', 'installPackages', /^You may not write in .* sudo chown -R /, 1],
  ['Electron', 'electron.mjs', 'downloadElectron', /^Electron can't be downloaded: .*\n$/, 0],
])('says why %s can’t be installed where folders belong to root', async (_what, file, name, line, code) => {
  const folder = await createProject('v18.19.0');
  const closed = join(folder, 'node_modules', 'electron');
  await mkdir(closed);
  const program = `import('./scripts/${file}').then(({ ${name} }) => ${name}())`;
  // The outer shell takes "sh" as its $0 and passes on the rest. The inner one thereby has the
  // closed folder as $0, and Node.js with its arguments as "$@".
  const args = ['-c', CLOSE, 'sh', closed, process.execPath, '-e', program];
  const env = { ...process.env, FAILURE: 'E404', PATH: `${folder}:${process.env.PATH}` };
  expect(await run('sh', args, { cwd: folder, env })).toEqual({
    code,
    output: expect.stringMatching(line),
  });
});

test.each([
  ['linux', 'There is no display'],
  ['darwin', 'Install one of them'],
])(
  'installs no browser on a machine without a display, or that isn’t Debian: %s',
  async (platform, advice) => {
    const folder = await createProject(process.version);
    const program = `Object.defineProperty(process, 'platform', { value: '${platform}' });
import('./scripts/setup.mjs').then(({ setUpBrowser }) => setUpBrowser())`;
    // Without display variables Linux ends at the check for a display. The other system skips this
    // check and gets the general advice.
    const { code, output } = await run(process.execPath, ['-e', program], {
      cwd: folder,
      env: { PATH: folder },
    });
    expect(output).toContain(advice);
    expect(code).toBe(1);
  },
);

/** Makes the machine a bare Debian with systemd, on which only what is in PATH can be found. */
const BARE = `import './scripts/test/hideSystemEngine.mjs';
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
const { existsSync } = fs;
const there = ['/usr/bin/apt-get', '/run/systemd/system'];
fs.existsSync = path => there.includes(path) || (!/^.(etc|usr)./.test(path) && existsSync(path));
syncBuiltinESMExports();`;

/**
 * In the order of the packages in PROGRAMS: the first three have no services, docker-registry
 * gives one and openssh-server two.
 */
const MASK = 'systemctl mask docker-registry.service ssh.service ssh.socket';

// The browser comes first in the lists, since setUpPrograms puts it before the missing packages.
// The start names the engine and the browser in separate commands, because a missing engine
// doesn't end it.
test.each([
  [
    'an ordinary user hears at once what the tests need',
    ...[1000, 'test.mjs'],
    [`sudo ${MASK}; sudo apt-get install -y chromium docker.io busybox-static `],
  ],
  [
    'root gets it, and no service that others could reach',
    ...[0, 'test.mjs'],
    [`…\n${MASK}\napt-get update -qq\napt-get install -y -qq chromium docker.io busybox-static `],
  ],
  [
    'an ordinary user hears at once what the application needs',
    ...[1000, 'start.mjs'],
    ['sudo apt-get install -y docker.io\n', 'There is no display.', 'sudo apt-get install -y chromium\n'],
  ],
])('on a new machine %s', async (_what, user, script, expected) => {
  const folder = await createProject(process.version);
  for (const name of ['apt-get', 'systemctl']) {
    await writeFile(join(folder, name), `#!/bin/sh\necho ${name} "$@"`, { mode: 0o755 });
  }
  // The script is imported dynamically, after the file system and the user have been changed; a
  // static import would be loaded before that.
  const program = `${BARE} process.getuid = () => ${user}; await import('./scripts/${script}');`;
  const { code, output } = await run(process.execPath, ['--input-type=module', '-e', program], {
    cwd: folder,
    env: { PATH: folder },
  });
  for (const text of expected) expect(output).toContain(text);
  expect(output).not.toContain('in a browser instead');
  // For root, too: the apt-get here succeeds but brings no browser, and the check after the
  // installation ends the process.
  expect(code).toBe(1);
});

const { scripts } = JSON.parse(await readFile(join(root, 'package.json'), 'utf-8'));

/**
 * A script added to package.json is tested below without further ado.
 */
const ownScripts = Object.keys(scripts).filter(name => name !== 'format');

test.each(ownScripts)('`npm run %s` goes no further on a Node.js that is too old', async name => {
  const folder = await createTemporaryFolder();
  const old = join(folder, 'old.cjs');
  // Loaded by each Node.js process before its script. The command is run by sh, so that npm itself
  // doesn't meet the false version.
  await writeFile(old, "Object.defineProperty(process, 'version', { value: 'v18.19.0' });");
  const env = { ...process.env, NODE_OPTIONS: `--require ${old}` };
  const { code, output } = await run('sh', ['-c', scripts[name]], { cwd: root, env });
  expect(output).toContain('this is v18.19.0');
  expect(code).toBe(1);
});

test.each(ownScripts)('`npm run %s` installs the packages first', async name => {
  const folder = await createProject('none');
  // Fails for the ping as for the installation, so each command ends there and its real work never
  // begins.
  await writeFile(join(folder, 'npm'), '#!/bin/sh\nexit 1');
  const env = { ...process.env, PATH: `${folder}:${process.env.PATH}` };
  const { code, output } = await run('sh', ['-c', scripts[name]], { cwd: folder, env });
  expect(output).toContain('Installing the npm packages…');
  expect(code).toBe(1);
});

test('the engine’s installers can be asked for, though they aren’t there for Linux', async () => {
  // Runs in the real project. Code 0 shows that the message is no failure and that the download
  // accepts Linux.
  const { code, output } = await run('npm', ['run', 'download-engine'], { cwd: root });
  expect(output).toContain('On Linux the engine has no installer to download.');
  expect(code).toBe(0);
});
