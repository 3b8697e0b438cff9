const THRESHOLD = 30;
const COOL_DOWN = 500;

/** Finds the sideways swipes in wheel events, of which each swipe makes many. */
export class SwipeRecognizer {
  #restUntil = 0;

  recognize({
    deltaX,
    deltaY,
    timeStamp,
  }: Pick<WheelEvent, 'deltaX' | 'deltaY' | 'timeStamp'>): 'back' | 'forward' | undefined {
    if (timeStamp < this.#restUntil || Math.abs(deltaX) <= Math.max(Math.abs(deltaY), THRESHOLD))
      return undefined;
    this.#restUntil = timeStamp + COOL_DOWN;
    return deltaX < 0 ? 'back' : 'forward';
  }
}
