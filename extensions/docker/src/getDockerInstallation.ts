import { env, process } from '@velkor-desktop/api';
import { askProgram } from '@velkor-desktop/core-api/askProgram';

export interface InstalledDocker {
  version: string;
}

function getDockerCli(): string {
  return env.isWindows ? 'docker.exe' : 'docker';
}

/** Finds the Docker CLI. One that doesn't run counts as not installed. */
export async function getDockerInstallation(): Promise<InstalledDocker | undefined> {
  const output = await askProgram(token => process.exec(getDockerCli(), ['--version'], { token })).then(
    ({ stdout }) => stdout,
    () => '',
  );
  if (!output.startsWith('Docker')) return undefined;
  // "Docker version 24.0.0, build 98fdcd7"
  const release = output.replace(/, build .*$/, '');
  return { version: release.slice(release.lastIndexOf(' ') + 1) };
}
