import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { basename, delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../packages/shell/src/browser/findBrowser.mjs';
import { isSupported } from './checkNode.cjs';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** The Node.js that the application runs on; it comes with the npm packages. */
export const node = findNode(process.platform, process.arch);

/** Each system has a package of its own, of which npm installs only the right one. */
export function findNode(platform, arch) {
  const isWindows = platform === 'win32';
  const system = platform === 'darwin' && arch === 'arm64' ? 'bin-darwin' : isWindows ? 'win' : platform;
  return join(root, 'node_modules', `node-${system}-${arch}`, 'bin', isWindows ? 'node.exe' : 'node');
}

const INSTALL_SNAP = 'snap install chromium';

/** Installs the npm packages, after each change to them. This runs on plain Node.js 20, before any package is there. */
export function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const lockMark = join(root, 'node_modules', '.installed-lock');
  const versionMark = join(root, 'node_modules', '.installed-with');
  const read = mark => (existsSync(mark) ? readFileSync(mark, 'utf-8') : '');
  if (existsSync(node) && read(lockMark) === lock && isSupported(read(versionMark))) return;
  requireWritable(join(root, 'node_modules'));
  console.log('Installing the npm packages…');
  // Native parts would be built for the Node.js that npm runs on, and crash the application's own.
  const options = ['--ignore-scripts', '--no-fund', '--no-audit', '--loglevel=error'];
  if (!isRegistryThere()) options.push('--offline');
  const { status, error } = spawnSync('npm', ['ci', ...options], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (error) throw error;
  // npm has said why.
  if (status !== 0) process.exit(status ?? 1);
  // Of this one it says nothing, since other systems do without it.
  if (!existsSync(node)) {
    console.error(
      `npm couldn't install ${basename(dirname(dirname(node)))}, the Node.js that the application runs on. Start again when npm's registry can be reached and has it.`,
    );
    process.exit(1);
  }
  if (process.platform === 'win32') unlinkNode();
  writeFileSync(versionMark, process.version);
  writeFileSync(lockMark, lock);
}

/** The next start would run on that program, which npm can't delete on Windows while it runs. */
function unlinkNode() {
  for (const name of ['node', 'node.cmd', 'node.ps1']) {
    rmSync(join(root, 'node_modules', '.bin', name), { force: true });
  }
}

/** Ends this process where it would break off halfway: after a start as root, some folders belong to root. */
export function requireWritable(folder) {
  const closed = findClosed(folder);
  if (!closed) return;
  console.error(
    `You may not write in ${closed}. If a start as root left it to root, this gives it back: sudo chown -R "$USER" "${root}"`,
  );
  process.exit(1);
}

/** Answers a folder in which this user may not write, the given one or one in it. */
export function findClosed(folder) {
  try {
    accessSync(folder, constants.W_OK);
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const closed = entry.isDirectory() && findClosed(join(folder, entry.name));
      if (closed) return closed;
    }
  } catch (error) {
    // Another start can build at the same time.
    if (error.code !== 'ENOENT') return folder;
  }
  return undefined;
}

/** Without a network, npm would wait for the answer about each of its hundreds of packages. */
function isRegistryThere() {
  const { status, stderr } = spawnSync('npm', ['ping', '--fetch-retries=0'], {
    cwd: root,
    encoding: 'utf-8',
    shell: process.platform === 'win32',
    timeout: 15_000,
  });
  // Some registries refuse this question, and have the packages all the same.
  if (status === 0 || /code E\d{3}\b/.test(stderr)) return true;
  const reason = /reason: (.+)/.exec(stderr)?.[1] ?? 'no answer';
  console.log(`The registry of npm can't be reached (${reason}). Only what npm has kept can be installed.`);
  return false;
}

/** Says why Electron doesn't show the window, and that a browser does where there is one. */
export function giveUpElectron(reason) {
  console.log(findBrowser() ? `${reason} The window opens in a browser instead.` : reason);
}

/** Ends this process where there is no browser, and none can be installed. */
export function setUpBrowser() {
  if (findBrowser()) return;
  if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
    // Hundreds of packages, for a window that nobody sees.
    const command = asRoot(isUbuntu() ? INSTALL_SNAP : 'apt-get install -y chromium');
    console.error(`There is no display. To have the window drawn off-screen, install a browser: ${command}`);
    process.exit(1);
  }
  installBrowser('Velkor Desktop needs Chromium, Chrome or Edge to show its window.');
  if (!findBrowser()) process.exit(1);
}

/** Only Debian has a package of it. */
function installBrowser(reason) {
  if (process.platform !== 'linux') {
    console.error(
      `${reason} Install one of them, such as Chrome from https://www.google.com/chrome, and start again.`,
    );
  } else if (isUbuntu()) console.error(`${reason} On Ubuntu this installs it: ${asRoot(INSTALL_SNAP)}`);
  else installDebian(reason, 'chromium');
}

function isUbuntu() {
  const release = '/etc/os-release';
  return existsSync(release) && /^ID=ubuntu$/m.test(readFileSync(release, 'utf-8'));
}

/** On Linux the application shows engines that are there; elsewhere it installs one itself. */
export async function setUpEngine() {
  if (process.platform !== 'linux' || (await dockerAnswers())) return;
  if (!isInstalled('dockerd')) {
    const isThere = installDebian('No Docker engine answers on this machine.', 'docker.io');
    // Most systems start it at once.
    if (!isThere || (await dockerAnswers())) return;
  }
  const command = existsSync('/run/systemd/system') ? 'systemctl start docker' : 'service docker start';
  console.log(`The Docker engine of this machine is stopped. This starts it: ${asRoot(command)}`);
}

/** What tests and measurements run, by the packages of Debian that have it. */
const PROGRAMS = {
  'docker.io': ['dockerd', 'docker'],
  'busybox-static': ['busybox'],
  iproute2: ['ip'],
  'docker-registry': ['docker-registry'],
  'docker-compose': ['docker-compose'],
  socat: ['socat'],
  'openssh-server': ['sshd'],
};

/** What these packages would start, open to the network and for good. The tests need only their programs. */
const SERVICES = {
  'docker-registry': ['docker-registry.service'],
  'openssh-server': ['ssh.service', 'ssh.socket'],
};

/** The tests run on a browser, an engine, a registry and an SSH server of their own; containers have nothing but busybox. */
export function setUpForTests() {
  setUpPrograms('The tests need some programs.', Object.keys(PROGRAMS));
}

export function setUpForMeasurements() {
  setUpPrograms('Measurements need a browser, and a Docker engine of their own.', [
    'docker.io',
    'busybox-static',
    'iproute2',
  ]);
}

/** Ends this process where they or a browser are missing: most of what needs them would only wait for what never comes. */
function setUpPrograms(reason, packages) {
  const missing = packages.filter(name => !PROGRAMS[name].every(isInstalled));
  if (!findBrowser()) {
    if (isUbuntu()) installBrowser(reason);
    else missing.unshift('chromium');
  }
  const areThere = missing.length === 0 || installDebian(reason, ...missing);
  if (!areThere || !findBrowser()) process.exit(1);
}

function isInstalled(program) {
  return [...(process.env.PATH ?? '').split(delimiter), '/usr/sbin'].some(folder =>
    existsSync(join(folder, program)),
  );
}

/** Answers whether the packages are there now. Without root's rights, it says how to install them. */
export function installDebian(reason, ...names) {
  const command = `apt-get install -y ${names.join(' ')}`;
  const services = existsSync('/run/systemd/system') ? names.flatMap(name => SERVICES[name] ?? []) : [];
  const masking = services.length > 0 ? [`systemctl mask ${services.join(' ')}`] : [];
  const mayInstall = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0;
  if (!mayInstall) {
    const commands = [...masking, command].map(asRoot).join('; ');
    console.error(`${reason} On Debian and Ubuntu this installs it: ${commands}`);
    return false;
  }
  console.log(`${reason} Installing ${names.join(' and ')}…`);
  const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  for (const line of masking) spawnSync(line, { ...options, shell: true });
  spawnSync('apt-get', ['update', '-qq'], options);
  const { status } = spawnSync('apt-get', ['install', '-y', '-qq', ...names], options);
  if (status !== 0) console.error(`"${command}" failed with code ${status}.`);
  return status === 0;
}

function asRoot(command) {
  return process.getuid?.() === 0 ? command : `sudo ${command}`;
}

async function dockerAnswers() {
  const answersPing = await new Promise(resolve => {
    const ping = request({ socketPath: '/var/run/docker.sock', path: '/_ping', timeout: 1000 }, response => {
      response.resume();
      resolve(response.statusCode === 200);
    });
    ping.on('timeout', () => ping.destroy());
    // An engine that refuses this user runs; the application says what to do.
    ping.on('error', ({ code }) => resolve(code === 'EACCES'));
    ping.end();
  });
  // The tool knows engines elsewhere, too: in a virtual machine, without root, or on another machine.
  return answersPing || spawnSync('docker', ['version'], { stdio: 'ignore', timeout: 5000 }).status === 0;
}
