/** The words by which a project's files name the machine that they are for. */
export interface HostPlatform {
  os: string;
  arch: string;
}

/** What the project calls differently than Node.js does. */
export function getHostPlatform(
  architectures: Readonly<Record<string, string>>,
  platform: string = process.platform,
  architecture: string = process.arch,
): HostPlatform {
  return {
    os: platform === 'win32' ? 'windows' : platform,
    arch: architectures[architecture] ?? architecture,
  };
}
