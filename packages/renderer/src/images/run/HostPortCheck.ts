import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { parsePortRange } from './portRange.ts';
import type { HostPort } from './RunForm.ts';

const PAUSE = 500;

/** Tells, once the user has paused in typing a port, whether something else on the machine has it. */
export class HostPortCheck {
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly isFreePort: (port: string) => Promise<unknown>) {}

  /** Takes the place of the check that another field waits for. */
  start(field: HostPort): void {
    clearTimeout(this.#timer);
    // No port publishes nothing, and the engine itself looks at a range.
    if (!field.port.trim() || parsePortRange(field.port)) field.error = '';
    else this.#timer = setTimeout(() => this.#check(field), PAUSE);
  }

  dispose(): void {
    clearTimeout(this.#timer);
  }

  async #check(field: HostPort): Promise<void> {
    const { port } = field;
    const error = await this.isFreePort(port).then(() => '', messageOf);
    if (field.port === port) field.error = error;
  }
}
