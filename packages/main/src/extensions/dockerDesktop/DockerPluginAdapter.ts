import { StringDecoder } from 'node:string_decoder';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import type {
  CommandLauncher,
  CommandOptions,
  CommandResult,
} from '@velkor-desktop/core-api/bridge/dockerDesktopPage';
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { RunError } from '@velkor-desktop/core-api/run-error';
import { toDockerHost } from '@velkor-desktop/system/toDockerHost';
import { inject, injectable } from 'inversify';
import { ContainerProviderRegistry } from '../../engines/ContainerProviderRegistry.ts';
import { Exec } from '../../exec/Exec.ts';
import { extendPath } from '../../exec/extendPath.ts';
import { Host } from '../../host/Host.ts';
import { isWindows } from '../../host/platform.ts';
import { ProductConfiguration } from '../../product/ProductConfiguration.ts';
import { ContributionManager } from './ContributionManager.ts';
import { findOperator, splitWords } from './splitWords.ts';

const ENGINE_SOCKET = '/var/run/docker.sock:/var/run/docker.sock';

export interface CommandListener {
  onStdout(text: string): void;
  onStderr(text: string): void;
  /** Why there is no more output than there was. */
  onFailure(reason: string): void;
}

interface Command extends CommandOptions {
  extensionId: string;
  launcher: CommandLauncher;
  command: string;
  args: readonly string[];
}

interface EngineTool {
  program: string;
  env?: Record<string, string>;
  /** The arguments as the tool needs them. */
  adapt(args: readonly string[]): string[];
}

/** Runs commands for the pages of Docker Desktop extensions. */
@injectable()
export class DockerPluginAdapter {
  #hasVelkor = false;

  constructor(
    @inject(ContributionManager)
    private readonly contributionManager: Pick<ContributionManager, 'getExtensionPath' | 'getBackendMark'>,
    @inject(ContainerProviderRegistry)
    private readonly engines: Pick<
      ContainerProviderRegistry,
      'connections' | 'containerListings' | 'commands'
    >,
    @inject(Exec) private readonly exec: Pick<Exec, 'exec'>,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'appId'>,
  ) {}

  /** Answers when the command has ended. Its arguments are written as for a shell; none runs, since they can be a stranger's. */
  async handleExec({ launcher, command, args, ...rest }: Command): Promise<CommandResult> {
    const output = { stdout: '', stderr: '' };
    let words = [command, ...args];
    if (launcher !== 'VM_SERVICE') {
      const line = words.join(' ');
      const operator = findOperator(line, isWindows(this.host));
      if (operator) {
        const stderr = `Unable to run "${line}": ${operator} outside of quotes needs a shell, and there is none`;
        return { cmd: command, ...output, stderr, code: 1 };
      }
      words = splitWords(line, isWindows(this.host));
    }
    const [program = '', ...programArguments] = words;
    const listener: CommandListener = {
      onStdout: text => {
        output.stdout += text;
      },
      onStderr: text => {
        output.stderr += text;
      },
      onFailure: reason => {
        output.stderr += reason;
      },
    };
    const code = await this.run({ launcher, command: program, args: programArguments, ...rest }, listener);
    return { cmd: command, ...output, code };
  }

  /** Answers the exit code. */
  run(command: Command, listener: CommandListener, signal?: AbortSignal): Promise<number> {
    return command.launcher === 'VM_SERVICE'
      ? this.#runInBackend(command, listener, signal)
      : this.#runOnHost(command, listener, signal);
  }

  async #runInBackend(
    { extensionId, command, args, env, cwd }: Command,
    { onStdout, onStderr }: CommandListener,
    signal: AbortSignal | undefined,
  ): Promise<number> {
    const { engineId, Id } = await this.#findBackend(extensionId);
    const decode = (listener: (text: string) => void): ((data: Buffer) => void) => {
      const decoder = new StringDecoder('utf-8');
      return data => listener(decoder.write(data));
    };
    return this.engines.commands.execInContainer(
      engineId,
      Id,
      [command, ...args],
      { onStdout: decode(onStdout), onStderr: decode(onStderr) },
      signal,
      { env, cwd },
    );
  }

  async #findBackend(extensionId: string): Promise<{ engineId: string; Id: string }> {
    const nameLabel = `${this.product.appId}.extensionName`;
    const serviceLabel = `${this.product.appId}.vm-service`;
    const { containerListings } = this.engines;
    const own = await containerListings.listSimpleContainersByLabel(nameLabel, extensionId);
    if (own.length === 0) {
      throw new Error(`No container having the label '${nameLabel}' == ${extensionId} found.`);
    }
    const mark = await this.contributionManager.getBackendMark(extensionId);
    const services = own.filter(({ Labels }) => mark && Labels[`${serviceLabel}-mark`] === mark);
    const service = services.find(({ State }) => State === 'running') ?? services[0];
    if (service) return service;
    throw new Error(
      `No container having the label '${serviceLabel}' == 'true' found that belongs to the extension. Install it anew`,
    );
  }

  async #runOnHost(
    { extensionId, launcher, command, args, env, cwd }: Command,
    { onStdout, onStderr, onFailure }: CommandListener,
    signal: AbortSignal | undefined,
  ): Promise<number> {
    const cancellation = new CancellationTokenSource();
    signal?.addEventListener('abort', () => cancellation.cancel());
    const tool = launcher && (await this.#findEngineTool());
    const [program, words] = tool ? [tool.program, [command, ...tool.adapt(args)]] : [command, args];
    try {
      await this.exec.exec(program, words, {
        env: tool ? { ...tool.env, ...env } : this.#withOwnPrograms(extensionId, env),
        isPathExtended: !tool,
        cwd,
        logger: { log: onStdout, warn: onStderr, error: () => {} },
        token: cancellation.token,
      });
      return 0;
    } catch (error: unknown) {
      if (!(error instanceof RunError)) throw error;
      // One that was not even there.
      if (!error.hasEnded && !error.cancelled) onFailure(error.message);
      return error.exitCode;
    }
  }

  /** Docker's serves every engine, and stands in where the Velkor engine or its own tool is missing. */
  async #findEngineTool(): Promise<EngineTool> {
    const { connections } = this.engines;
    // Also those that are only about to be connected.
    const started = connections.all.filter(({ isStarted }) => isStarted);
    const mayBeVelkor =
      started.length === 0 || started.some(({ connection }) => connection.type === 'velkor');
    if (mayBeVelkor && (await this.#findVelkor())) return { program: 'velkor', adapt: withoutEngineSocket };
    const [{ endpoint }] = connections.getFirstRunningConnection();
    return {
      program: 'docker',
      env: { DOCKER_HOST: toDockerHost(endpoint.socketPath) },
      adapt: args => args.filter(Boolean),
    };
  }

  async #findVelkor(): Promise<boolean> {
    this.#hasVelkor ||= await askProgram(token => this.exec.exec('velkor', ['--version'], { token })).then(
      () => true,
      () => false,
    );
    return this.#hasVelkor;
  }

  /** They come before others of the same names, wherever these are. */
  #withOwnPrograms(extensionId: string, env: CommandOptions['env']): Record<string, string> {
    const { host } = this;
    const path = env?.PATH ?? (isWindows(host) ? (host.env.Path ?? host.env.PATH) : host.env.PATH);
    const folders = [this.contributionManager.getExtensionPath(extensionId), extendPath(host, path)];
    return { ...env, PATH: folders.filter(Boolean).join(isWindows(host) ? ';' : ':') };
  }
}

/** The engine's tool finds the engine by itself, and a container is not to have its socket. */
function withoutEngineSocket(args: readonly string[]): string[] {
  return args.filter((word, index) => {
    const isMount = word === '-v' && args[index + 1] === ENGINE_SOCKET;
    const isMounted = word === ENGINE_SOCKET && args[index - 1] === '-v';
    return word && !isMount && !isMounted;
  });
}
