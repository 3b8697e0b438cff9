import { EngineError } from './EngineError.ts';

/** For what was there a moment ago: where somebody else has deleted it meanwhile, all is as it was to be. */
export async function unlessGone(deletion: Promise<unknown>): Promise<void> {
  try {
    await deletion;
  } catch (error: unknown) {
    if (!(error instanceof EngineError) || error.statusCode !== 404) throw error;
  }
}
