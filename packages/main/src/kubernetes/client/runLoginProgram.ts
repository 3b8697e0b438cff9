import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { parse } from 'yaml';
import { z } from 'zod';
import type { LoginProgram } from '../kubeconfig/Kubeconfig.ts';

/** Some have the user log in with a browser, or enter a code there. */
const LONGEST_LOGIN = 300_000;

/** Most are done before anybody could read what they say. */
const TELLING_PAUSE = 1000;

/** A browser that a program has started goes on with its standard error. What the program itself has said is there by then. */
const LAST_WORDS = 200;

const text = z.string().nullish();

const answer = z.object({
  status: z.object({
    token: text,
    clientCertificateData: text,
    clientKeyData: text,
    expirationTimestamp: text,
  }),
});

/** What a login program gives. */
export type ProgramCredentials = z.infer<typeof answer>['status'];

/**
 * Has a program log the user in.
 *
 * @param tell gets all that it has said so far, while it waits: perhaps a code that the user has to enter somewhere
 */
export async function runLoginProgram(
  { command, args }: LoginProgram,
  options: { env: Readonly<Record<string, string>>; signal: AbortSignal },
  tell: (said: string) => void,
): Promise<ProgramCredentials> {
  const running = promisify(execFile)(command, args ?? [], {
    ...options,
    timeout: LONGEST_LOGIN,
    windowsHide: true,
  });
  running.child.stdin?.end();
  let said = '';
  let timer: NodeJS.Timeout | undefined;
  running.child.on('exit', () => setTimeout(() => running.child.stderr?.destroy(), LAST_WORDS));
  running.child.stderr?.on('data', (chunk: string) => {
    said += chunk;
    timer ??= setTimeout(() => {
      timer = undefined;
      tell(said.trim());
    }, TELLING_PAUSE);
  });
  try {
    const { stdout } = await running;
    return readAnswer(stdout, command);
  } catch (error: unknown) {
    const { code, killed } = Object(error);
    if (killed) throw new Error(`${command} was not done after ${LONGEST_LOGIN / 60_000} minutes. ${said}`);
    // The system's own words name all arguments.
    if (typeof code === 'number') throw new Error(said || `${command} has failed with exit code ${code}`);
    throw error;
  } finally {
    clearTimeout(timer);
  }
}

/** The failure says nothing of what the program gave: that may be a password. */
function readAnswer(stdout: string, command: string): ProgramCredentials {
  try {
    // JSON is YAML, too.
    return answer.parse(parse(stdout)).status;
  } catch {
    throw new Error(`${command} gave no credentials`);
  }
}
