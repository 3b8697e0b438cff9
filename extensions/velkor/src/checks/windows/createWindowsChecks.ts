/*
 * Builds the yes-or-no checks for Windows, pairing a title and a question with what to tell the
 * user when the answer is no. Architecture and memory come from Node, and the other questions go
 * to the one PowerShell client that the caller hands in. The questions are passed as functions, so
 * this code asks none of them while it builds the set. Callers pick a check by its key in the
 * returned object.
 */
import { totalmem } from 'node:os';
import { arch } from 'node:process';
import { env } from '@velkor-desktop/api';
import type { PowerShellClient } from '../../platforms/windows/PowerShellClient.ts';
import { QuestionCheck } from '../QuestionCheck.ts';
import {
  HYPER_V_DOC_LINKS,
  VIRTUAL_MACHINE_PLATFORM,
  VIRTUALIZATION_FIRMWARE_DOC_LINKS,
  WSL_REQUIREMENTS,
} from './documentation.ts';

/**
 * In bytes, as totalmem counts: 5 * 1,073,741,824 = 5,368,709,120. Exactly that much is enough,
 * while 4 GiB, or 4,294,967,296, falls short.
 */
const REQUIRED_MEM = 5 * 2 ** 30;

/**
 * Follows the returned object, so a check added or renamed there changes this type without a
 * second edit.
 */
export type WindowsChecks = ReturnType<typeof createWindowsChecks>;

/** What stays as it is until the application, or Windows, is started again. */
export function createWindowsChecks(powerShell: PowerShellClient, architecture: string = arch) {
  // The default architecture is the one Node was built for, not that of the processor: a 32-bit
  // build reports "ia32" and fails even on a 64-bit Windows. Of these checks, the one for the
  // firmware alone sets a severity, "warning".
  return {
    winBitCheck: new QuestionCheck('Windows 64bit', () => ['x64', 'arm64'].includes(architecture), {
      description: 'WSL2 works only on 64bit OS.',
      docLinksDescription: 'Learn about WSL requirements:',
      docLinks: WSL_REQUIREMENTS,
    }),
    winMemoryCheck: new QuestionCheck('RAM', () => totalmem() >= REQUIRED_MEM, {
      description: 'You need at least 5GB to run Velkor.',
    }),
    virtualizationFirmwareCheck: new QuestionCheck(
      'BIOS Virtualization Enabled',
      () => powerShell.isVirtualizationFirmwareEnabled(),
      {
        description:
          'CPU virtualization (Intel VT-x / AMD-V) is disabled in BIOS/UEFI. Enable it to run Velkor machines with WSL2 or Hyper-V.',
        severity: 'warning',
        docLinksDescription:
          'Reboot into BIOS/UEFI settings, enable Virtualization Technology (Intel VT-x) or SVM Mode (AMD-V), save changes, reboot, then re-run checks.',
        docLinks: VIRTUALIZATION_FIRMWARE_DOC_LINKS,
      },
    ),
    virtualMachinePlatformCheck: new QuestionCheck(
      'Virtual Machine Platform Enabled',
      () => powerShell.isVirtualMachineAvailable(),
      {
        description: 'Virtual Machine Platform should be enabled to be able to run Velkor.',
        docLinksDescription: 'Learn about how to enable the Virtual Machine Platform feature:',
        docLinks: VIRTUAL_MACHINE_PLATFORM,
      },
    ),
    userAdminCheck: new QuestionCheck('User is Administrator', () => powerShell.isUserAdmin(), {
      description: 'You must have administrative rights',
    }),
    velkorDesktopElevatedCheck: new QuestionCheck(
      `${env.appName} Elevated`,
      () => powerShell.isRunningElevated(),
      {
        description: `You must run ${env.appName} with administrative rights to install and configure Velkor with Hyper-V support.`,
      },
    ),
    hyperVInstalledCheck: new QuestionCheck('Hyper-V installed', () => powerShell.isHyperVInstalled(), {
      description: 'Hyper-V is not installed on your system.',
      docLinksDescription:
        'call DISM /Online /Enable-Feature /All /FeatureName:Microsoft-Hyper-V in a terminal',
      docLinks: HYPER_V_DOC_LINKS,
    }),
  };
}
