/*
 * Parses a Containerfile and lists the names of its build stages, in file order.
 */
import { readFile } from 'node:fs/promises';
import type { ContainerfileInfo } from '@velkor-desktop/core-api/containerfile-info';

export async function readContainerfileInfo(path: string): Promise<ContainerfileInfo> {
  const { DockerfileParser } = await import('dockerfile-ast');
  const instructions = DockerfileParser.parse(await readFile(path, 'utf-8'));
  // A `FROM` without a name becomes an empty list, which `flatMap` drops.
  return { targets: instructions.getFROMs().flatMap(from => from.getBuildStage() ?? []) };
}
