/*
 * Lists the machines and runs commands in them by calling the engine's program, and takes the
 * results from its standard output.
 */
import { configuration, env, process } from '@velkor-desktop/api';
import type { Machine, Machines } from './Machines.ts';

/** The machines, through the engine's command line. */
export class CliMachines implements Machines {
  async list(): Promise<Machine[]> {
    const machines: unknown = JSON.parse(await this.#exec(['machine', 'list', '--format', 'json']));
    return Array.isArray(machines) ? machines : [];
  }

  run({ Name, VMType }: Machine, command: string): Promise<string> {
    // The variable names the machine's own provider, so that the engine doesn't look for it under
    // another.
    return this.#exec(['machine', 'ssh', Name, command], { CONTAINERS_MACHINE_PROVIDER: VMType });
  }

  async #exec(args: string[], variables?: Record<string, string>): Promise<string> {
    const path = configuration.getConfiguration('velkor').get<string>('binary.path');
    // An empty setting counts as none.
    const program = path || (env.isWindows ? 'velkor.exe' : 'velkor');
    return (await process.exec(program, args, { env: variables })).stdout;
  }
}
