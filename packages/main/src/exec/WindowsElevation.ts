import { injectable } from 'inversify';

interface ElevatedResult {
  error?: Error;
  stdout: string;
  stderr: string;
}

/** Runs a command line with administrator rights, after Windows has asked the user. */
@injectable()
export class WindowsElevation {
  async run(commandLine: string, env: Readonly<Record<string, string>>): Promise<ElevatedResult> {
    const { exec } = await import('@vscode/sudo-prompt');
    return new Promise(resolve => {
      exec(commandLine, { name: 'Admin usage', env: forBatchFile(env) }, (error, stdout, stderr) => {
        resolve({ error, stdout: stdout?.toString() ?? '', stderr: stderr?.toString() ?? '' });
      });
    });
  }
}

/** The variables are set by lines of a batch file, where a line break in a value would begin a command. */
export function forBatchFile(env: Readonly<Record<string, string>>): Record<string, string> {
  const variables = Object.entries(env).filter(
    ([name, value]) => /^[a-zA-Z_]\w*$/.test(name) && !/[\r\n]/.test(value),
  );
  return Object.fromEntries(variables.map(([name, value]) => [name, value.replaceAll('%', '%%')]));
}
