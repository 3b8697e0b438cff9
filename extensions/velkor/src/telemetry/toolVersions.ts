import { arch } from 'node:process';
import { process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

const QEMU_PROGRAMS = new Map([
  ['arm64', 'qemu-system-aarch64'],
  ['x64', 'qemu-system-x86_64'],
]);

/** Of the emulator for the computer's own processor. */
export async function getQemuVersion(architecture: string = arch): Promise<string | undefined> {
  const program = QEMU_PROGRAMS.get(architecture);
  return program && getToolVersion(program, /QEMU emulator version ([\d.]+)/);
}

/** Looks for the program in the given folder, or else where the system does. */
export function getKrunkitVersion(folder?: string): Promise<string | undefined> {
  return getToolVersion('krunkit', /krunkit ([\d.]+)/, folder);
}

async function getToolVersion(
  program: string,
  pattern: RegExp,
  folder?: string,
): Promise<string | undefined> {
  const options = folder ? { env: { PATH: folder } } : {};
  const { stdout } = await askProgram(token => process.exec(program, ['--version'], { ...options, token }));
  return pattern.exec(stdout)?.[1];
}
