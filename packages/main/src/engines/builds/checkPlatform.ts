import type { EngineClient } from '../client/EngineClient.ts';
import { findForeignBase } from './findForeignBase.ts';

/** Names of processors that images don't use. */
const OTHER_NAMES: Readonly<Record<string, string>> = {
  x86_64: 'amd64',
  'x86-64': 'amd64',
  aarch64: 'arm64',
  i386: '386',
};

export function nameProcessor(name: string): string {
  return OTHER_NAMES[name] ?? name;
}

interface BuiltImage {
  id: string;
  /** That it was to be for. */
  platform: string;
  containerfile: string;
  target?: string;
  /** What the builder has warned of. */
  warnings: readonly string[];
}

/** Fails for an image that doesn't run where it was to: builders take a base image that is there, whatever it is for. */
export async function checkPlatform(
  engine: EngineClient,
  { id, platform, containerfile, target, warnings }: BuiltImage,
): Promise<void> {
  const [system, processor = ''] = platform.split('/');
  if (!processor) return;
  const { Architecture } = await engine.getImage(id).inspect();
  const isOther = Architecture !== nameProcessor(processor);
  const other = isOther ? `${system}/${Architecture}` : undefined;
  const found = await findForeignBase(containerfile, target, warnings, other);
  if (!found) return;
  throw new Error(
    `The image is for ${found}, not for ${platform}: so is the base image that the engine has. Pull that for ${platform}, or build for ${found}.`,
  );
}
