import { quoteForPowerShell } from '@velkor-desktop/system/quoteForPowerShell';
import { askPowerShell } from './runPowerShell.ts';

/**
 * Reads values of the system's registry keys whose path fits the pattern, such as `SOFTWARE\Velkor` or `SOFTWARE\*`. What a
 * key doesn't have is an empty text.
 */
export async function readRegistry<Name extends string>(
  pattern: string,
  names: readonly Name[],
): Promise<Record<Name, string>[]> {
  const path = quoteForPowerShell(`HKLM:\\${pattern}`);
  const values = names.map(quoteForPowerShell).map(name => `${name} = [string]$_.GetValue(${name})`);
  const { stdout } = await askPowerShell(
    `ConvertTo-Json -Compress -InputObject @(Get-Item -Path ${path} -ErrorAction Ignore | ForEach-Object { @{ ${values.join('; ')} } })`,
  );
  return JSON.parse(stdout);
}
