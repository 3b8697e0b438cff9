import { CancellationTokenSource, process } from '@velkor-desktop/api';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { getVelkorCli } from '../engine/getVelkorCli.ts';

const SHORTEST_PAUSE = 5000;
const LONGEST_PAUSE = 60_000;
/** Characters enough for the lines that tell why it has ended. */
const LAST_WORDS = 2000;

/** The engine's service, where the application has to run it. One that doesn't last rests longer each time. */
export class EngineService {
  static readonly ARGS = ['system', 'service', '--time=0'];

  readonly #end = new CancellationTokenSource();
  #isRunning = false;
  #pause = 0;
  #restsUntil = 0;
  #lastProblem = '';

  get isRunning(): boolean {
    return this.#isRunning;
  }

  /** Answers false when it runs already, and while it rests. */
  start(): boolean {
    if (this.#isRunning || performance.now() < this.#restsUntil) return false;
    void this.#run();
    return true;
  }

  dispose(): void {
    this.#end.cancel();
  }

  async #run(): Promise<void> {
    const { token } = this.#end;
    const start = performance.now();
    this.#isRunning = true;
    const run = process.exec(getVelkorCli(), EngineService.ARGS, { token, keptOutput: LAST_WORDS });
    const problem = await run.then(() => 'it has stopped', messageOf);
    this.#isRunning = false;
    const hasLasted = performance.now() - start > LONGEST_PAUSE;
    this.#pause = hasLasted ? SHORTEST_PAUSE : Math.min(2 * this.#pause || SHORTEST_PAUSE, LONGEST_PAUSE);
    this.#restsUntil = performance.now() + this.#pause;
    if (token.isCancellationRequested || problem === this.#lastProblem) return;
    this.#lastProblem = problem;
    console.error("The engine's service has ended:", problem);
  }
}
