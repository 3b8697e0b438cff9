const LONGEST_TURN = 20;

/** Lets long work take turns with everything else that its process has to do. */
export class Pacer {
  #turnBegan = performance.now();

  get isDue(): boolean {
    return performance.now() - this.#turnBegan > LONGEST_TURN;
  }

  async pause(): Promise<void> {
    await new Promise(resolve => setTimeout(resolve));
    this.#turnBegan = performance.now();
  }
}
