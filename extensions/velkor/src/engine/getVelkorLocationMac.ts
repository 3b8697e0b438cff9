/*
 * Asks `which` for the program and derives its origin from the folder it was found in. A failed
 * lookup doesn't reject but comes back as `unknown` with the error; a path outside the listed
 * folders is `unknown` with the path.
 */
import { process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

export interface VelkorBinaryLocationResult {
  source: 'installer' | 'brew' | 'unknown';
  foundPath?: string;
  error?: unknown;
}

const SOURCES = [
  ['/opt/velkor/bin/velkor', 'installer'],
  ['/usr/local/bin/velkor', 'brew'],
  ['/opt/homebrew/bin/velkor', 'brew'],
] as const;

/** Tells who has brought the engine's program onto a Mac. */
export async function getVelkorLocationMac(): Promise<VelkorBinaryLocationResult> {
  try {
    const { stdout: foundPath } = await askProgram(token => process.exec('which', ['velkor'], { token }));
    // Only the beginning is compared, so a line break after the path does no harm.
    const [, source] = SOURCES.find(([path]) => foundPath.startsWith(path)) ?? [];
    return { source: source ?? 'unknown', foundPath };
  } catch (error: unknown) {
    console.trace('unable to check from which path velkor is coming', error);
    return { source: 'unknown', error };
  }
}
