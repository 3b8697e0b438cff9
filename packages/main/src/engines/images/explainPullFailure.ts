/*
 * Rewords an engine's refusal by its status code and keeps the first error as the cause. Other
 * errors come back unchanged.
 */
import { EngineError } from '../client/EngineError.ts';

/** Says of a refused pull which image it was about and what the user may look into. */
export function explainPullFailure(imageName: string, error: unknown): unknown {
  const message = error instanceof EngineError && explain(imageName, error);
  return message ? new Error(message, { cause: error }) : error;
}

function explain(imageName: string, { statusCode, message }: EngineError): string | undefined {
  const denied = `access to image "${imageName}" is denied (${statusCode} error).`;
  switch (statusCode) {
    case 401:
      return `${denied} Can also be that the registry requires authentication.`;
    case 403:
      return `${denied} Can also be that image does not exist.`;
    case 500: {
      // Takes off the client's prefix up to the first ` - `: `(HTTP code 500) failed - disk full `
      // becomes `disk full`. If nothing is left, the status stands in.
      const reason = message.replace(/^\(HTTP code \d+\) .*? - /s, '').trim();
      return `unable to pull image "${imageName}"${reason ? `: ${reason}` : ' (500 error).'}`;
    }
    default:
      return undefined;
  }
}
