import { parseAnswer } from './parseAnswer.ts';

/** An engine's refusal of a request. */
export class EngineError extends Error {
  readonly statusCode: number;
  /** What the status means for the request. */
  readonly reason: string | undefined;
  /** The answer: a record where the engine sent one, else its text. */
  readonly json: unknown;

  constructor(statusCode: number, reason: string | undefined, answer: string) {
    const json = parseAnswer(answer);
    super(`(HTTP code ${statusCode}) ${reason ?? 'unexpected'} - ${messageOf(json) ?? answer} `);
    this.statusCode = statusCode;
    this.reason = reason;
    this.json = json;
  }
}

function messageOf(answer: unknown): unknown {
  if (typeof answer !== 'object' || answer === null) return undefined;
  return ('message' in answer && answer.message) || ('error' in answer && answer.error) || undefined;
}
