import { ANSWER_TIME_LIMIT } from '@velkor-desktop/core-api/askProgram';
import { messageOf } from '@velkor-desktop/core-api/messageOf';

/** Fails unless the server answers with a success. With a signal of its own, the answer may take its time. */
export async function sendRequest(url: string, init?: RequestInit): Promise<Response> {
  const response = await reach(url, { signal: AbortSignal.timeout(ANSWER_TIME_LIMIT), ...init });
  if (response.ok) return response;
  const message = await readMessage(response);
  const answer = `HTTP error: ${response.status} ${response.statusText} from ${new URL(url).host}`;
  throw new Error(message ? `${answer}: ${message}` : answer);
}

/** As `fetch`, which says the same of every failure, but tells why the server isn't reached. */
async function reach(url: string, init?: RequestInit): Promise<Response> {
  try {
    return await fetch(url, init);
  } catch (error: unknown) {
    const cause = error instanceof Error && error.cause ? error.cause : error;
    throw new Error(`${new URL(url).host} does not answer: ${messageOf(cause)}`, { cause: error });
  }
}

/** Web services explain their errors in this form. */
async function readMessage(response: Response): Promise<string | undefined> {
  const body: unknown = await response.json().catch(() => undefined);
  const message = typeof body === 'object' && body && 'message' in body ? body.message : undefined;
  return typeof message === 'string' ? message : undefined;
}
