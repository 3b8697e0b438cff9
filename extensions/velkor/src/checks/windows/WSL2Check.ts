/*
 * Decides whether WSL 2 is usable and, for an administrator, offers a command that installs it.
 * Detection first makes version 2 the default, which fails without WSL, and then lists the
 * distributions to see whether a restart is due. The administrator check is run when WSL seems
 * absent, to choose between two failure texts. The offered fix works once init has registered its
 * command; after a successful installation that command calls onInstalled and has the requirements
 * checked again.
 */
import {
  type CheckResult,
  type CheckResultFixCommand,
  commands,
  type ExtensionContext,
  type InstallCheck,
} from '@velkor-desktop/api';
import { NoAnswerError } from '@velkor-desktop/core-api/askProgram';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { normalizeWSLOutput } from '../../engine/normalizeWSLOutput.ts';
import { outputOf } from '../../engine/outputOf.ts';
import { stderrOf } from '../../engine/stderrOf.ts';
import { askWSL, runWSL } from '../../platforms/windows/runWSL.ts';
import { MemoizedBaseCheck } from '../MemoizedBaseCheck.ts';
import { WSL_INSTALLATION } from './documentation.ts';

const INSTALL_COMMAND: CheckResultFixCommand = {
  id: 'velkor.onboarding.installWSL',
  title: 'Install WSL2',
};
/**
 * Looked for anywhere in the output of a failed listing, so the wording around the code doesn't
 * matter.
 */
const NEEDS_RESTART = 'Wsl/WSL_E_WSL_OPTIONAL_COMPONENT_REQUIRED';
/**
 * Either of these means that WSL itself works and merely has nothing to list, so no restart is
 * due.
 */
const HAS_NO_DISTRIBUTIONS = [
  'Wsl/WSL_E_DEFAULT_DISTRO_NOT_FOUND',
  'Windows Subsystem for Linux has no installed distributions',
];

/** Whether WSL 2 can be used. Offers to install it to those who may. */
export class WSL2Check extends MemoizedBaseCheck {
  readonly title = 'WSL2 Installed';

  constructor(
    private readonly userAdminCheck: Pick<InstallCheck, 'execute'>,
    private readonly extensionContext: Pick<ExtensionContext, 'subscriptions'>,
    private readonly onInstalled: () => void,
  ) {
    super();
  }

  async init(): Promise<void> {
    this.extensionContext.subscriptions.push(
      commands.registerCommand(INSTALL_COMMAND.id, () => this.#installWSL()),
    );
  }

  protected async executeImpl(): Promise<CheckResult> {
    try {
      return await this.#detect();
    } catch (error: unknown) {
      // Reached when WSL gives no answer or the administrator check throws. Other failures of WSL
      // are turned into yes or no by the functions below.
      const description = 'Could not detect WSL2';
      console.error(description, error);
      return this.createFailureResult({ description, docLinks: WSL_INSTALLATION });
    }
  }

  async #detect(): Promise<CheckResult> {
    // The spread leaves the key fixCommand out altogether when there is none, rather than setting
    // it to undefined.
    const fail = (description: string, docLinksDescription: string, fixCommand?: CheckResultFixCommand) =>
      this.createFailureResult({
        description,
        docLinksDescription,
        docLinks: WSL_INSTALLATION,
        ...(fixCommand && { fixCommand }),
      });
    if (await isWSLPresent()) {
      if (!(await isRebootNeeded())) return this.createSuccessfulResult();
      return fail(
        'WSL2 seems to be installed but the system needs to be restarted so the changes can take effect.',
        "If already restarted, call 'wsl --install --no-distribution' in a terminal.",
      );
    }
    const { successful: isAdmin } = await this.userAdminCheck.execute();
    return isAdmin
      ? fail(
          'WSL2 is not installed.',
          "Call 'wsl --install --no-distribution' in a terminal.",
          INSTALL_COMMAND,
        )
      : fail(
          'WSL2 is not installed or you do not have permissions to run WSL2.',
          'Contact your Administrator to setup WSL2.',
        );
  }

  async #installWSL(): Promise<void> {
    try {
      await runWSL('--install', '--no-distribution');
    } catch (error: unknown) {
      // The reason may be in any of the three. Empty parts are dropped, so a failure with nothing
      // but a message gives a single line.
      const lines = [messageOf(error), readStdout(error), stderrOf(error)];
      throw new Error(lines.filter(Boolean).join('\n'), { cause: error });
    }
    // Skipped when the installation fails, and done before the requirements are checked again, so
    // that what it changes is in place by then.
    this.onInstalled();
    await commands.executeCommand('velkor.onboarding.checkRequirementsCommand');
  }
}

async function isWSLPresent(): Promise<boolean> {
  try {
    // This is a change as well as a question: running the check sets the default for new
    // distributions. An empty answer counts as no WSL.
    return (await askWSL('--set-default-version', '2')) !== '';
  } catch (error: unknown) {
    // Silence doesn't tell whether WSL is there, so it goes up to executeImpl instead of passing
    // for "not installed".
    if (error instanceof NoAnswerError) throw error;
    return false;
  }
}

async function isRebootNeeded(): Promise<boolean> {
  try {
    await askWSL('-l');
    return false;
  } catch (error: unknown) {
    if (error instanceof NoAnswerError) throw error;
    const output = readStdout(error);
    if (output.includes(NEEDS_RESTART)) return true;
    if (HAS_NO_DISTRIBUTIONS.some(words => output.includes(words))) {
      console.log('WSL has been installed without the default distribution');
    } else {
      console.error('WSL cannot list its distributions', error);
    }
    // An unknown failure is logged but doesn't count as a needed restart, so the check still
    // succeeds.
    return false;
  }
}

/** WSL writes its errors there. */
function readStdout(error: unknown): string {
  return normalizeWSLOutput(outputOf(error, 'stdout') ?? '');
}
