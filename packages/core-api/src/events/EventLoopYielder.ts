const LONGEST_BLOCK = 20;

/** Lets long work yield to the event loop, so that its process does everything else meanwhile. */
export class EventLoopYielder {
  #began = performance.now();

  get isDue(): boolean {
    return performance.now() - this.#began > LONGEST_BLOCK;
  }

  async yield(): Promise<void> {
    await new Promise(resolve => setTimeout(resolve));
    this.#began = performance.now();
  }
}
