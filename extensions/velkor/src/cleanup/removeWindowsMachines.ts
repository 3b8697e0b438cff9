import { type Logger, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';
import { quoteForPowerShell } from '@velkor-desktop/system/quoteForPowerShell';
import { normalizeWSLOutput } from '../engine/normalizeWSLOutput.ts';
import { outputOf } from '../engine/outputOf.ts';
import { askPowerShell, runPowerShell } from '../platforms/windows/runPowerShell.ts';
import { askWSL, runWSL } from '../platforms/windows/runWSL.ts';
import { attemptEach } from './attemptEach.ts';

const HELPERS = ['win-sshproxy.exe', 'gvproxy.exe'];

interface Step {
  action: string;
  /** What the log says when one of them can't be worked on. */
  problem: string;
  /** What it says when they can't be listed. */
  listProblem: string;
  list: () => Promise<string[]>;
  run: (name: string) => Promise<unknown>;
}

const STEPS: Step[] = [
  {
    action: 'Stopping WSL machine',
    problem: 'error while stopping machine',
    listProblem: 'error while listing running wsl machines',
    list: () => listWSLMachines('--running'),
    run: name => runWSL('--terminate', name),
  },
  {
    action: 'Removing WSL velkor machine',
    problem: 'unable to remove WSL velkor machine',
    listProblem: 'error while listing wsl machines',
    list: () => listWSLMachines(),
    run: name => runWSL('--unregister', name),
  },
  {
    action: 'Removing Hyper-V machine',
    problem: 'unable to remove Hyper-V machine',
    listProblem: 'error while listing Hyper-V machines',
    list: listHyperVMachines,
    run: removeHyperVMachine,
  },
  ...HELPERS.map(helper => ({
    action: `Stopping process ${helper} with pid`,
    problem: `unable to kill process ${helper}`,
    listProblem: `error while listing processes of ${helper}`,
    list: () => getPidProcesses(helper),
    run: (id: string) => process.exec('taskkill', ['/f', '/pid', id]),
  })),
];

/** Removes the engine's machines, and ends what connects them with Windows. */
export async function removeWindowsMachines(logger: Logger): Promise<void> {
  for (const { action, problem, listProblem, list, run } of STEPS) {
    const names = await list().catch((error: unknown) => {
      // It's no failure to have nothing to list, nor WSL or Hyper-V itself.
      const hasFailed = normalizeWSLOutput(outputOf(error, 'stdout') ?? '').includes('Wsl/Service/');
      logger[hasFailed ? 'error' : 'warn'](listProblem, error);
      return [];
    });
    await attemptEach(names, problem, logger, name => {
      logger.log(`${action} ${name}...`);
      return run(name);
    });
  }
}

async function listWSLMachines(...options: string[]): Promise<string[]> {
  const output = await askWSL('--list', ...options, '--quiet');
  return toLines(output).filter(name => name.startsWith('velkor-'));
}

async function listHyperVMachines(): Promise<string[]> {
  const { stdout } = await askPowerShell(
    'Get-VM -Name "velkor-*" -ErrorAction SilentlyContinue | Select-Object -ExpandProperty Name',
  );
  return toLines(stdout);
}

/** Hyper-V doesn't remove a machine that runs. */
function removeHyperVMachine(name: string): Promise<unknown> {
  const machine = `-Name ${quoteForPowerShell(name)} -Force`;
  return runPowerShell(`Stop-VM ${machine} -TurnOff -ErrorAction SilentlyContinue; Remove-VM ${machine}`);
}

async function getPidProcesses(program: string): Promise<string[]> {
  const args = ['/fi', `imagename eq ${program}`];
  const { stdout } = await askProgram(token => process.exec('tasklist', args, { token }));
  return toLines(stdout).flatMap(line => {
    const [name, id] = line.split(/\s+/);
    return name === program && id ? [id] : [];
  });
}

function toLines(output: string): string[] {
  return output
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
}
