import type { ImageBuildCallback } from '@velkor-desktop/core-api/bridge/images';
import type { OperationKey } from '@velkor-desktop/core-api/bridge/operationLog';

export interface BuildCallbacks {
  stream(text: string): void;
  error(text: string): void;
  end(): void;
}

/** What a build has told so far. */
export interface BuildEventReplay {
  stream: string;
  error: string;
  end: boolean;
}

/** Of a longer output the end says how the build went. */
const KEPT_LENGTH = 8 * 1024 * 1024;

let keys = 0;
const callbacks = new Map<OperationKey, BuildCallbacks>();
const replays = new Map<OperationKey, BuildEventReplay>();

/** Keeps what a new build tells, and passes it on. Answers the build's key. */
export function startBuild(listener: BuildCallbacks): OperationKey {
  const key = `build-${++keys}`;
  callbacks.set(key, listener);
  replays.set(key, { stream: '', error: '', end: false });
  return key;
}

export const collectBuildEvent: ImageBuildCallback = (key, event, text) => {
  const replay = replays.get(key);
  if (!replay) throw new Error('Call startBuild function before collecting events ');
  const listener = callbacks.get(key);
  switch (event) {
    case 'stream':
      replay.stream = keepEnd(replay.stream + text);
      listener?.stream(text);
      break;
    case 'error':
      replay.error += replay.error ? `\n${text}` : text;
      listener?.error(text);
      break;
    case 'finish':
      replay.end = true;
      listener?.end();
  }
};

/** Cuts whole lines, and only now and then, since that copies the rest. */
function keepEnd(text: string): string {
  return text.length < 2 * KEPT_LENGTH ? text : text.slice(text.indexOf('\n', text.length - KEPT_LENGTH) + 1);
}

/** Tells the build's events to another listener, all that have been and then those to come. */
export function reattachBuildCallbacks(key: OperationKey, listener: BuildCallbacks): void {
  callbacks.set(key, listener);
  const replay = replays.get(key);
  if (!replay) {
    throw new Error('Cannot find replay for the image build. Have you called startBuild function?');
  }
  listener.stream(replay.stream);
  if (replay.error) listener.error(replay.error);
  if (replay.end) listener.end();
}

/** Nobody can come back to the build. */
export function forgetBuild(key: OperationKey): void {
  callbacks.delete(key);
  replays.delete(key);
}

/** The build goes on and is kept. */
export function detachBuildCallbacks(key: OperationKey): void {
  callbacks.delete(key);
}
