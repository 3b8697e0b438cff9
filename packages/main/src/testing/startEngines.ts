import type { DockerEngine } from '@velkor-desktop/testing/DockerEngine';
import { startDockerEngine } from '@velkor-desktop/testing/startDockerEngine';
import { afterAll } from 'vitest';
import { VelkorEngine } from './VelkorEngine.ts';

/** Starts an engine of either kind for all tests of a file. The Velkor engine's containers are those of the other. */
export async function startEngines(): Promise<{ docker: DockerEngine; velkor: VelkorEngine }> {
  const docker = await startDockerEngine();
  const velkor = await VelkorEngine.start(docker);
  afterAll(async () => {
    velkor.dispose();
    await docker.dispose();
  });
  return { docker, velkor };
}
