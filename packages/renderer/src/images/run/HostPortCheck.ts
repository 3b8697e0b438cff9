import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { parsePortRange } from './portRange.ts';
import type { HostPort } from './RunForm.ts';

const PAUSE = 500;

/** Tells, once the user has paused in typing a port, whether something else on the machine has it. */
export class HostPortCheck {
  readonly #timers = new Map<HostPort, ReturnType<typeof setTimeout>>();

  constructor(private readonly isFreePort: (port: string) => Promise<unknown>) {}

  start(field: HostPort): void {
    clearTimeout(this.#timers.get(field));
    this.#timers.delete(field);
    // No port publishes nothing, and the engine itself looks at a range.
    if (!field.port.trim() || parsePortRange(field.port)) field.error = '';
    else
      this.#timers.set(
        field,
        setTimeout(() => this.#check(field), PAUSE),
      );
  }

  dispose(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }

  async #check(field: HostPort): Promise<void> {
    this.#timers.delete(field);
    const { port } = field;
    const error = await this.isFreePort(port).then(() => '', messageOf);
    if (field.port === port) field.error = error;
  }
}
