import type { StreamOptions } from './operation.ts';

/** Gets `first-message` once, `data` with each piece of text, `error` with a failure's text, and at last `end`. */
export type TextStreamCallback = (event: 'first-message' | 'data' | 'error' | 'end', text: string) => void;

export const textStream: StreamOptions = { until: (_event, name) => name === 'end' };
