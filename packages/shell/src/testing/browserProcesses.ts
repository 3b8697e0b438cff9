import { readdirSync, readFileSync } from 'node:fs';

/** The processes of a browser whose own folder lies in the given one, each with what it serves the first one for. */
export function browserProcesses(folder: string): { pid: number; type?: string }[] {
  return readdirSync('/proc')
    .filter(pid => /^\d+$/.test(pid))
    .flatMap(pid => {
      try {
        const command = readFileSync(`/proc/${pid}/cmdline`, 'utf-8');
        if (!command.includes(`--user-data-dir=${folder}`)) return [];
        return { pid: Number(pid), type: /--type=(\w+)/.exec(command)?.[1] };
      } catch {
        return [];
      }
    });
}

/** The one on which the others hang. */
export function findMainBrowser(folder: string): number | undefined {
  return browserProcesses(folder).find(({ type }) => !type)?.pid;
}
