import { env } from '@velkor-desktop/api';

const WINDOWS_FOLDER = 'c:\\Program Files\\Marbeck\\Velkor';
const MAC_FOLDERS = '/opt/velkor/bin:/usr/local/bin:/opt/homebrew/bin:/opt/local/bin';

/** Where the engine's program is looked for, as a text for the user. */
export function getInstallationPath(): string | undefined {
  const { PATH } = process.env;
  if (env.isWindows) return `${WINDOWS_FOLDER};${PATH ?? ''}`;
  if (env.isMac) return PATH ? `${PATH}:${MAC_FOLDERS}` : MAC_FOLDERS;
  return PATH;
}
