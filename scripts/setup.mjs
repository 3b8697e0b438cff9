import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../packages/shell/src/browser/findBrowser.mjs';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** The Node.js that the application runs on; it comes with the npm packages. */
export const node = join(
  root,
  'node_modules',
  'node',
  'bin',
  process.platform === 'win32' ? 'node.exe' : 'node',
);

/** Installs what this machine lacks. Runs on plain Node.js 20, before any package is there. */
export async function setUp() {
  installPackages();
  if (!findElectron() && !findBrowser()) {
    installDebian('Velkor Desktop needs Chromium, Chrome or Edge to show its window.', 'chromium');
    if (!findBrowser()) process.exit(1);
  }
  if (!isInstalled('dockerd') && !(await dockerAnswers())) {
    installDebian('No Docker engine answers on this machine.', 'docker.io');
  }
}

/** The tests run on a browser, an engine, a registry and an SSH server of their own; containers have nothing but busybox. */
export function setUpForTests() {
  if (!findBrowser()) installDebian('The tests need Chromium.', 'chromium');
  if (!['dockerd', 'docker', 'busybox', 'ip'].every(isInstalled)) {
    installDebian('The tests need a Docker engine of their own.', 'docker.io', 'busybox-static', 'iproute2');
  }
  if (!isInstalled('docker-registry')) {
    installDebian('The tests need an image registry of their own.', 'docker-registry');
  }
  if (!['docker-compose', 'socat'].every(isInstalled)) {
    installDebian('The tests run the backends of extensions.', 'docker-compose', 'socat');
  }
  if (!isInstalled('sshd')) installDebian('The tests need an SSH server.', 'openssh-server');
}

/** Electron's own binary, when it was downloaded. */
export function findElectron() {
  const folder = join(root, 'node_modules', 'electron');
  const pathFile = join(folder, 'path.txt');
  if (!existsSync(pathFile)) return undefined;
  const binary = join(folder, 'dist', readFileSync(pathFile, 'utf-8').trim());
  return existsSync(binary) ? binary : undefined;
}

function installPackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const marker = join(root, 'node_modules', '.installed-lock');
  if (existsSync(marker) && readFileSync(marker, 'utf-8') === lock) return;
  console.log('Installing the npm packages…');
  execFileSync('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  writeFileSync(marker, lock);
}

function isInstalled(program) {
  return [...(process.env.PATH ?? '').split(delimiter), '/usr/sbin'].some(folder =>
    existsSync(join(folder, program)),
  );
}

function installDebian(reason, ...names) {
  const command = `apt-get install -y ${names.join(' ')}`;
  const mayInstall = existsSync('/usr/bin/apt-get') && process.getuid?.() === 0;
  if (!mayInstall) {
    console.error(`${reason} On Debian and Ubuntu this installs it: sudo ${command}`);
    return;
  }
  console.log(`${reason} Installing ${names.join(' and ')}…`);
  const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  spawnSync('apt-get', ['update', '-qq'], options);
  const { status } = spawnSync('apt-get', ['install', '-y', '-qq', ...names], options);
  if (status !== 0) console.error(`"${command}" failed with code ${status}.`);
}

async function dockerAnswers() {
  // The tool knows engines elsewhere, too: in a virtual machine, without root, or on another machine.
  if (spawnSync('docker', ['version'], { stdio: 'ignore', timeout: 5000 }).status === 0) return true;
  const socketPath = process.platform === 'win32' ? '//./pipe/docker_engine' : '/var/run/docker.sock';
  return new Promise(resolve => {
    const ping = request({ socketPath, path: '/_ping', timeout: 1000 }, response => {
      response.resume();
      resolve(response.statusCode === 200);
    });
    ping.on('timeout', () => ping.destroy());
    ping.on('error', () => resolve(false));
    ping.end();
  });
}
