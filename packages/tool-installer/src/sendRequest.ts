import { messageOf } from '@velkor-desktop/core-api/messageOf';

/** Fails unless the server answers with a success. */
export async function sendRequest(url: string, init?: RequestInit): Promise<Response> {
  const { host } = new URL(url);
  let response: Response;
  try {
    response = await fetch(url, init);
  } catch (error: unknown) {
    // What fetch itself says is the same for every cause.
    const cause = error instanceof Error && error.cause ? error.cause : error;
    throw new Error(`${host} does not answer: ${messageOf(cause)}`, { cause: error });
  }
  if (response.ok) return response;
  const reason = (await readMessage(response)) || response.statusText;
  throw new Error(`${host} answered with the error ${response.status}: ${reason}`);
}

/** Web services explain their errors in this form. */
async function readMessage(response: Response): Promise<string | undefined> {
  const body: unknown = await response.json().catch(() => undefined);
  const message = typeof body === 'object' && body && 'message' in body ? body.message : undefined;
  return typeof message === 'string' ? message : undefined;
}
