/*
 * Turns what is known of the installed engine into texts for the user: a check that says found or
 * not found, and a warning if several programs are on the search path. A custom path in the
 * settings changes both: the failed check names it instead of the search path, and the warning is
 * dropped.
 */
import type { ProviderDetectionCheck, ProviderInformation } from '@velkor-desktop/api';
import { findVelkorInstallations } from './findVelkorInstallations.ts';
import { getInstallationPath } from './getInstallationPath.ts';
import { getCustomBinaryPath } from './getVelkorCli.ts';
import type { InstalledVelkor } from './VelkorBinary.ts';

/** Says whether the engine was found, or where it wasn't. */
export function getDetectionChecks(installedVelkor: InstalledVelkor | undefined): ProviderDetectionCheck[] {
  // An engine that runs but printed no version counts as not found here.
  if (installedVelkor?.version) return [{ name: `Velkor ${installedVelkor.version} found`, status: true }];
  const customPath = getCustomBinaryPath();
  const name = customPath
    ? 'velkor cli binary was not found in custom path'
    : 'velkor cli was not found in the PATH';
  const details = customPath
    ? `Binary path set to ${customPath}`
    : `Current path is ${getInstallationPath()}`;
  return [{ name, details, status: false }];
}

export async function getMultipleVelkorInstallationsWarnings(
  installedVelkor: InstalledVelkor | undefined,
): Promise<ProviderInformation[]> {
  // A custom path settles which program runs, so others on the search path don't matter and aren't
  // looked for.
  if (!installedVelkor || getCustomBinaryPath()) return [];
  const paths = await findVelkorInstallations();
  if (paths.length < 2) return [];
  const details = `You have multiple Velkor instances in your PATH: ${paths.join(', ')}. This may cause conflicts. Consider leaving one installation or configure custom binary path in the Velkor extension settings to avoid issues.`;
  return [{ name: 'Multiple Velkor installations detected', details }];
}
