import { spawn } from 'node:child_process';

const PROGRAMS: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Opens an address with the program that the system has for it. */
export async function openWithSystem(url: string, platform = process.platform): Promise<void> {
  // The address must not be taken for an option.
  const { href } = new URL(url);
  // The query may be a whole text, such as that of a prepared issue.
  const [page] = href.split('?', 1);
  const [command, ...args] = PROGRAMS[platform] ?? ['xdg-open'];
  await new Promise<void>((resolve, reject) => {
    const program = spawn(command, [...args, href], { stdio: 'ignore', detached: true });
    program.once('error', error => reject(new Error(`${page} can't be opened: ${error.message}`)));
    // The program may stay as long as what it has opened.
    const timer = setTimeout(resolve, 2000);
    program.once('exit', code => {
      clearTimeout(timer);
      if (code === 0) resolve();
      else reject(new Error(`${page} can't be opened: ${command} ended with code ${code}`));
    });
    program.unref();
  });
}
