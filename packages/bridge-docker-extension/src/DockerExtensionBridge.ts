/*
 * Builds the client object whose calls become requests to the host through `ask`. Commands take
 * one of two ways: without a stream, `exec` waits for the whole result; with one,
 * `execWithOptions` sends a message and returns at once. Replies to streams arrive as host events
 * that carry an id, and the shared map `#streams` leads from the id to the callbacks.
 * `initializeDesktopClientAPI` has to run first, since it registers the listeners for these
 * replies.
 */
import { ask } from '@velkor-desktop/core-api/bridge/ask';
import {
  type BackendRequest,
  COMMAND_STREAM,
  COMMAND_STREAM_REPLIES,
  type CommandLauncher,
  type CommandOptions,
  type ContainerListOptions,
  dockerDesktopAdapter,
  dockerPluginAdapter,
  simpleContainers,
} from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import { images } from '@velkor-desktop/core-api/bridge/images';
import { system } from '@velkor-desktop/core-api/bridge/system';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { BridgeHost } from '@velkor-desktop/shell/bridge/BridgeHost';
import { toCommandOutput } from './toCommandOutput.ts';

interface StreamCallbacks {
  onOutput?(data: { stdout?: string; stderr?: string }): void;
  onError?(error: unknown): void;
  onClose?(exitCode: number): void;
  splitOutputLines?: boolean;
}

interface ExecOptions {
  env?: Record<string, string | undefined>;
  /**
   * Null counts as not given and is sent as undefined.
   */
  cwd?: string | null;
  stream?: StreamCallbacks;
}

const NAVIGATION_INTENTS = [
  'viewContainers',
  'viewContainer',
  'viewContainerLogs',
  'viewContainerInspect',
  'viewContainerStats',
  'viewContainerTerminal',
  'viewImages',
  'viewImage',
  'viewVolumes',
  'viewVolume',
];

/** Makes the client that the page of a Docker Desktop extension expects. */
export class DockerExtensionBridge {
  readonly #host: BridgeHost;
  readonly #invoke: BridgeHost['invoke'];
  readonly #extensionId: string;
  readonly #address: URLSearchParams;
  /**
   * Callbacks by stream id, from the start of a command until its close reply.
   */
  readonly #streams = new Map<unknown, StreamCallbacks>();

  constructor(host: BridgeHost, address: URLSearchParams) {
    this.#host = host;
    // Bound because `ask` gets it as a bare function, which would otherwise lose its `this`.
    this.#invoke = host.invoke.bind(host);
    // A copy, so later changes to the caller's parameters have no effect here.
    this.#address = new URLSearchParams(address);
    this.#extensionId = address.get('extensionName') ?? '';
  }

  initializeDesktopClientAPI(): object {
    this.#hearStreams();
    // A name that the address lacks becomes an empty text, not null.
    const host = Object.fromEntries(
      ['platform', 'arch', 'hostname'].map(name => [name, this.#address.get(name) ?? '']),
    );
    return {
      docker: {
        cli: { exec: this.getExec('velkor') },
        listImages: (options?: object) => ask(this.#invoke, images, 'listImages', options),
        listContainers: (options?: ContainerListOptions) =>
          ask(this.#invoke, simpleContainers, 'listSimpleContainers', options),
      },
      extension: {
        vm: { cli: { exec: this.getExec('VM_SERVICE') }, service: this.#createService() },
        host: { cli: { exec: this.getExec(undefined) } },
        image: '',
      },
      desktopUI: {
        toast: this.#createToasts(),
        dialog: {
          showOpenDialog: (options?: object) =>
            ask(this.#invoke, dockerDesktopAdapter, 'desktopUIshowOpenDialog', options),
        },
        navigate: Object.fromEntries(
          NAVIGATION_INTENTS.map(name => [
            name,
            async (...args: unknown[]) => console.error(`navigationIntents.${name} not implemented`, ...args),
          ]),
        ),
      },
      host: {
        ...host,
        // Returns nothing to wait for, so a failure can only be logged.
        openExternal: (url: string) => {
          ask(this.#invoke, system, 'openExternal', url).catch((error: unknown) =>
            console.error('dockerDesktopAPI.Host.openExternal', error),
          );
        },
      },
      toastError: (error: unknown) => {
        console.error(error);
        this.#toast('error', error);
      },
    };
  }

  /**
   * With a stream in the options, the command's output comes while it runs. A text in place of the list is one argument, and
   * pages also write numbers, and leave some out.
   */
  getExec(launcher: CommandLauncher) {
    return (command: string, args?: unknown, { stream, env = {}, cwd }: ExecOptions = {}) => {
      // For example, 'ps' becomes ['ps'], and ['-p', 80, undefined] becomes ['-p', '80'].
      const words = [args || []].flat().filter(isGiven).map(String);
      // Filtered before the conversion below, where `String` would turn a missing value into the
      // text 'undefined' or 'null'.
      const variables = Object.entries(env).filter(([, value]) => isGiven(value));
      const options = {
        env: Object.fromEntries(variables.map(([name, value]) => [name, String(value)])),
        cwd: cwd ?? undefined,
      };
      // With a stream the caller gets a handle with `close` immediately; without one, a promise of
      // the output.
      return stream
        ? this.execWithOptions(launcher, command, words, stream, options)
        : this.exec(launcher, command, words, options);
    };
  }

  /**
   * Resolves only for exit code 0; any other code rejects.
   */
  async exec(
    launcher: CommandLauncher,
    command: string,
    args: string[],
    options: CommandOptions,
  ): Promise<object> {
    const result = await ask(
      this.#invoke,
      dockerPluginAdapter,
      'exec',
      this.#extensionId,
      launcher,
      command,
      args,
      options,
    );
    if (result.code === 0) return toCommandOutput(result);
    // Without a name, its text is the error output alone.
    const reason = result.stderr || `${command} ended with exit code ${result.code}`;
    // The result's fields are copied onto the error, so whoever catches it can still read `code`
    // and `stderr`.
    throw Object.assign(new Error(reason), { name: '', ...result });
  }

  /**
   * The callbacks stay on this side, and only `splitOutputLines` goes along with the command's
   * options.
   */
  execWithOptions(
    launcher: CommandLauncher,
    command: string,
    args: string[],
    { splitOutputLines, ...callbacks }: StreamCallbacks,
    options: CommandOptions,
  ): { close(): void } {
    // Unique, since output for the page that was here before may still be on its way.
    const id = crypto.randomUUID();
    // Registered before the command is sent, because a reply whose id isn't in the map is dropped
    // silently.
    this.#streams.set(id, callbacks);
    const sent = { ...options, splitOutputLines };
    this.#host.send(COMMAND_STREAM, this.#extensionId, launcher, command, id, sent, args);
    return {
      // Only asks for the end. The callbacks stay registered until the close reply, so output on
      // its way still reaches them.
      close: () => {
        ask(this.#invoke, dockerPluginAdapter, 'execAbort', id).catch((error: unknown) =>
          console.error(error),
        );
      },
    };
  }

  /**
   * One set of listeners serves all streams, and the id picks the callbacks. A further call would
   * register the listeners again.
   */
  #hearStreams(): void {
    const { stdout, stderr, close, error } = COMMAND_STREAM_REPLIES;
    this.#host.on(stdout, (id, text) => this.#streams.get(id)?.onOutput?.({ stdout: String(text) }));
    this.#host.on(stderr, (id, text) => this.#streams.get(id)?.onOutput?.({ stderr: String(text) }));
    this.#host.on(error, (id, reason) => this.#streams.get(id)?.onError?.(reason));
    // The entry goes here and not on an error, so a stream that reports an error can still report
    // its close.
    this.#host.on(close, (id, code) => {
      this.#streams.get(id)?.onClose?.(Number(code));
      this.#streams.delete(id);
    });
  }

  #createService(): object {
    const request = async (wanted: BackendRequest): Promise<unknown> => {
      // Checked before anything is sent. As the function is async, the caller sees a rejected
      // promise and not a direct throw.
      if (!this.#address.get('vmServicePort')) {
        throw new Error(`no service port defined for request ${JSON.stringify(wanted)}`);
      }
      return ask(this.#invoke, dockerDesktopAdapter, 'extensionVMServiceRequest', this.#extensionId, wanted);
    };
    // For example, `get('/items')` requests the url '/items' with method 'GET', empty headers and
    // undefined data.
    const withMethod = (method: string) => (url: string, data?: unknown) =>
      request({ url, method, headers: {}, data });
    const methods = ['get', 'post', 'put', 'patch', 'delete', 'head'];
    return {
      request,
      ...Object.fromEntries(methods.map(method => [method, withMethod(method.toUpperCase())])),
    };
  }

  #createToasts(): object {
    return {
      success: (message: unknown) => {
        console.info(message);
        this.#toast('success', message);
      },
      warning: (message: unknown) => {
        console.warn(message);
        this.#toast('warning', message);
      },
      error: (message: unknown) => {
        console.error(message);
        this.#toast('error', message);
      },
    };
  }

  /** Pages also give it what they have caught. */
  #toast(type: 'success' | 'warning' | 'error', message: unknown): void {
    // `messageOf` takes the message of an `Error` and converts other values to text. A toast that
    // fails is only logged, so the page's own call isn't disturbed.
    ask(this.#invoke, dockerDesktopAdapter, 'desktopUIToast', type, messageOf(message)).catch(
      (error: unknown) => console.error(error),
    );
  }
}

/**
 * Tests for absence and not for falsehood, so that 0, false and an empty text inside a list or as
 * a variable are kept.
 */
function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null;
}
