/*
 * Clears Windows of the engine's WSL and Hyper-V machines and of its helper processes. The table
 * STEPS pairs a way to list names with a way to work on one of them, and removeWindowsMachines
 * goes through it in order, handing the names to attemptEach. A listing that fails is logged and
 * leaves its step without work, and a name that fails is logged before the next one is tried. So
 * trouble in one step doesn't keep the later ones from running.
 */
import { type Logger, process } from '@velkor-desktop/api';
import { askProgram, NoAnswerError } from '@velkor-desktop/core-api/askProgram';
import { quoteForPowerShell } from '@velkor-desktop/system/quoteForPowerShell';
import { normalizeWSLOutput } from '../engine/normalizeWSLOutput.ts';
import { outputOf } from '../engine/outputOf.ts';
import { stderrOf } from '../engine/stderrOf.ts';
import { askPowerShell, runPowerShell } from '../platforms/windows/runPowerShell.ts';
import { askWSL, runWSL } from '../platforms/windows/runWSL.ts';
import { attemptEach } from './attemptEach.ts';

/**
 * Compared exactly with the first column of tasklist, so upper and lower case matter.
 */
const HELPERS = ['win-sshproxy.exe', 'gvproxy.exe'];
/** What WSL's error codes end in when it has no distributions, or isn't set up. */
const HAS_NOTHING = ['WSL_E_DEFAULT_DISTRO_NOT_FOUND', 'WSL_E_WSL_OPTIONAL_COMPONENT_REQUIRED'];

interface Step {
  /**
   * Logged with the name behind it, as in "Removing WSL velkor machine velkor-one...".
   */
  action: string;
  /** What the log says when one of them can't be worked on. */
  problem: string;
  /** What it says when they can't be listed. */
  listProblem: string;
  /**
   * May reject; that is logged with listProblem and then treated as an empty list.
   */
  list: () => Promise<string[]>;
  run: (name: string) => Promise<unknown>;
}

/**
 * The order counts: WSL machines are stopped before they are removed, and the helpers that connect
 * machines are ended last.
 */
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
    // Lists anew without the option, because machines that weren't running have to go, too.
    list: () => listWSLMachines(),
    // Unregistering deletes a distribution with all its files. The prefix that listWSLMachines
    // asks for is what keeps the user's own distributions out of this.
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
    // Here the names are process ids, as taskkill is called with /pid.
    list: () => getPidProcesses(helper),
    run: (id: string) => process.exec('taskkill', ['/f', '/pid', id]),
  })),
];

/** Removes the engine's machines, and ends what connects them with Windows. */
export async function removeWindowsMachines(logger: Logger): Promise<void> {
  for (const { action, problem, listProblem, list, run } of STEPS) {
    const names = await list().catch((error: unknown) => {
      logger.error(listProblem, error);
      return [];
    });
    await attemptEach(names, problem, logger, name => {
      logger.log(`${action} ${name}...`);
      return run(name);
    });
  }
}

async function listWSLMachines(...options: string[]): Promise<string[]> {
  try {
    // With --quiet WSL prints bare names, one to a line, without a heading or a mark at the
    // default one.
    const output = await askWSL('--list', ...options, '--quiet');
    return toLines(output).filter(name => name.startsWith('velkor-'));
  } catch (error: unknown) {
    if (!hasNoDistributions(error)) throw error;
    console.debug('WSL has nothing to list', error);
    return [];
  }
}

/** WSL fails then, too. It says why in the user's language, and has a code for all that goes wrong. */
function hasNoDistributions(error: unknown): boolean {
  // Silence isn't proof that there are no distributions, so it has to surface as an error.
  if (error instanceof NoAnswerError) return false;
  const output = normalizeWSLOutput(`${outputOf(error, 'stdout')}\n${stderrOf(error)}`);
  const [code] = /Wsl\/\S+/.exec(output) ?? [];
  // "Wsl/WSL_E_DEFAULT_DISTRO_NOT_FOUND" has a known ending and means an empty list;
  // "Wsl/Service/E_UNEXPECTED" has none, and the caller throws. A failure without a code, as when
  // the program isn't found, counts as empty, too.
  return code === undefined || HAS_NOTHING.some(ending => code.endsWith(ending));
}

/** A Windows without Hyper-V's service has none. */
async function listHyperVMachines(): Promise<string[]> {
  // The wildcard makes Get-Service return nothing, instead of failing, where the service is
  // missing. ErrorAction Stop makes a refusal by Get-VM a failure that gets logged, not an empty
  // list.
  const { stdout } = await askPowerShell(
    'if (Get-Service vmms*) { Get-VM -ErrorAction Stop | Where-Object Name -like "velkor-*" | Select-Object -ExpandProperty Name }',
  );
  return toLines(stdout);
}

/** Hyper-V doesn't remove a machine that runs. */
function removeHyperVMachine(name: string): Promise<unknown> {
  const machine = `-Name ${quoteForPowerShell(name)} -Force`;
  // TurnOff cuts the power without waiting for the guest to shut down. Errors of Stop-VM are
  // silenced, so Remove-VM decides whether the step succeeds.
  return runPowerShell(`Stop-VM ${machine} -TurnOff -ErrorAction SilentlyContinue; Remove-VM ${machine}`);
}

async function getPidProcesses(program: string): Promise<string[]> {
  const args = ['/fi', `imagename eq ${program}`];
  const { stdout } = await askProgram(token => process.exec('tasklist', args, { token }));
  return toLines(stdout).flatMap(line => {
    // "gvproxy.exe   456 Console" gives the name and "456". The heading, the line of equals signs
    // and "INFO: No tasks" begin with other words and drop out.
    const [name, id] = line.split(/\s+/);
    return name === program && id ? [id] : [];
  });
}

function toLines(output: string): string[] {
  // Trimming also takes off the "\r" of Windows line ends, which would otherwise stay part of a
  // name.
  return output
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
}
