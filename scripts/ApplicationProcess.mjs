import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { giveUpElectron, node, root, setUpBrowser } from './setup.mjs';

/** Little room for what lives only for a moment saves 5 MB, and with a large cluster a third of the memory. */
export const nodeArguments = ['--enable-source-maps', '--max-semi-space-size=4'];

/** On Linux each thread keeps memory of its own for what isn't JavaScript: one store for all saves 10 MB. */
export const nodeEnvironment = { MALLOC_ARENA_MAX: '1' };

/** With a line for messages. */
const stdio = ['inherit', 'inherit', 'inherit', 'ipc'];

/** What ends a program that somebody wants to end. */
const REQUESTS = ['SIGINT', 'SIGTERM', 'SIGHUP', 'SIGKILL'];

/**
 * The built application. It runs in the given Electron; without one, or when that fails before its first screen, on Node.js
 * with a window of an installed browser. Like a child process, it takes signals, and emits `exit`.
 */
export class ApplicationProcess extends EventEmitter {
  #args;
  #child;
  #isAskedToEnd = false;

  constructor(electron, args) {
    super();
    this.#args = args;
    if (electron) this.#startElectron(electron);
    else this.#startWithBrowser();
  }

  kill(signal) {
    this.#isAskedToEnd = true;
    // On Windows a signal ends the process at once. One that has just ended needs no message.
    if (process.platform === 'win32') this.#child.send('quit', () => {});
    else this.#child.kill(signal);
  }

  reloadPage() {
    this.#child.send('reload');
  }

  #startElectron(electron) {
    const folder = mkdtempSync(join(tmpdir(), 'velkor-start-'));
    const shownFile = join(folder, 'shown');
    const isRoot = process.platform === 'linux' && process.getuid() === 0;
    const end = (reason, code, signal) => {
      const wasShown = existsSync(shownFile);
      rmSync(folder, { recursive: true, force: true });
      // A second start ends at once, too, with code 0.
      if (wasShown || code === 0 || this.#isAskedToEnd || REQUESTS.includes(signal)) {
        this.emit('exit', code, signal);
        return;
      }
      giveUpElectron(`Electron failed before its first screen (${reason}).`);
      setUpBrowser();
      this.#startWithBrowser();
    };
    try {
      this.#child = spawn(electron, [root, ...(isRoot ? ['--no-sandbox'] : []), ...this.#args], {
        stdio,
        // In a group of its own, or a closed terminal would end Electron's helpers while Electron still needs them.
        detached: process.platform !== 'win32',
        // Editors that run in Electron can leave the first one behind: with it, Electron is only Node.js.
        env: { ...process.env, ELECTRON_RUN_AS_NODE: undefined, VELKOR_DESKTOP_SHOWN_FILE: shownFile },
      });
    } catch (error) {
      // Only a few failures are told by an event.
      end(error.message);
      return;
    }
    this.#child.once('error', error => end(error.message));
    this.#child.once('exit', (code, signal) => end(signal ?? `code ${code}`, code, signal));
  }

  #startWithBrowser() {
    const main = join(root, 'dist', 'main', 'index.js');
    this.#child = spawn(node, [...nodeArguments, main, ...this.#args], {
      stdio,
      env: { ...process.env, ...nodeEnvironment },
    });
    this.#child.once('exit', (code, signal) => this.emit('exit', code, signal));
  }
}
