import { mkdir } from 'node:fs/promises';
import { endInterruptedInstallations } from '../installation/InstallationFolder.ts';
import { downloadExtension } from './downloadExtension.ts';
import { getRemoteExtensionFromProductJSON } from './getRemoteExtensionFromProductJSON.ts';
import { parseArgs } from './parseArgs.ts';

/**
 * Fetches the extensions that a build of the application has from elsewhere, or the one that the arguments name. Fails when
 * one of them can't be had, once the others are there.
 */
export async function downloadRemoteExtensions(args: string[], product: unknown): Promise<void> {
  const { output, extension, auth } = parseArgs(args);
  const extensions = extension ? [extension] : getRemoteExtensionFromProductJSON(product);
  await mkdir(output, { recursive: true });
  await endInterruptedInstallations(output);
  const results = await Promise.allSettled(
    extensions.map(extension => downloadExtension({ destination: output, auth, extension })),
  );
  const failures = results.flatMap(result => (result.status === 'rejected' ? result.reason : []));
  if (failures.length > 0) throw new AggregateError(failures, failures.map(String).join('\n'));
}
