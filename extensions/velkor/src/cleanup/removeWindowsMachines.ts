import { type Logger, process } from '@velkor-desktop/api';
import { normalizeWSLOutput } from '../engine/normalizeWSLOutput.ts';
import { outputOf } from '../engine/outputOf.ts';
import { quoteForPowerShell, runPowerShell } from '../platforms/windows/runPowerShell.ts';
import { runWSL } from '../platforms/windows/runWSL.ts';
import { attemptEach } from './attemptEach.ts';

const HELPERS = ['win-sshproxy.exe', 'gvproxy.exe'];

interface Step {
  action: string;
  list: () => Promise<string[]>;
  run: (name: string) => Promise<unknown>;
}

const STEPS: Step[] = [
  {
    action: 'Stopping WSL machine',
    list: () => listWSLMachines('--running'),
    run: name => runWSL('--terminate', name),
  },
  {
    action: 'Removing WSL velkor machine',
    list: () => listWSLMachines(),
    run: name => runWSL('--unregister', name),
  },
  { action: 'Removing Hyper-V machine', list: listHyperVMachines, run: removeHyperVMachine },
  {
    action: 'Stopping process',
    list: listHelpers,
    run: id => process.exec('taskkill', ['/f', '/pid', id]),
  },
];

/** Removes the engine's machines, and ends what connects them with Windows. */
export async function removeWindowsMachines(logger: Logger): Promise<void> {
  for (const { action, list, run } of STEPS) {
    const names = await list().catch((error: unknown) => {
      // It's no failure to have nothing to list, nor WSL or Hyper-V itself.
      const hasFailed = normalizeWSLOutput(outputOf(error, 'stdout') ?? '').includes('Wsl/Service/');
      logger[hasFailed ? 'error' : 'warn'](`${action}: none can be listed`, error);
      return [];
    });
    await attemptEach(names, action, logger, run);
  }
}

async function listWSLMachines(...options: string[]): Promise<string[]> {
  const output = await runWSL('--list', ...options, '--quiet');
  return toLines(output).filter(name => name.startsWith('velkor-'));
}

async function listHyperVMachines(): Promise<string[]> {
  const { stdout } = await runPowerShell(
    'Get-VM -Name "velkor-*" -ErrorAction SilentlyContinue | Select-Object -ExpandProperty Name',
  );
  return toLines(stdout);
}

/** Hyper-V doesn't remove a machine that runs. */
function removeHyperVMachine(name: string): Promise<unknown> {
  const machine = `-Name ${quoteForPowerShell(name)} -Force`;
  return runPowerShell(`Stop-VM ${machine} -TurnOff -ErrorAction SilentlyContinue; Remove-VM ${machine}`);
}

/** Their process ids. */
async function listHelpers(): Promise<string[]> {
  const ids: string[] = [];
  for (const helper of HELPERS) {
    const { stdout } = await process.exec('tasklist', ['/fi', `imagename eq ${helper}`]);
    for (const line of toLines(stdout)) {
      const [name, id] = line.split(/\s+/);
      if (name === helper && id) ids.push(id);
    }
  }
  return ids;
}

function toLines(output: string): string[] {
  return output
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
}
