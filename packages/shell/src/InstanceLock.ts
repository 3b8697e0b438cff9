import type { Notices } from './Notices.ts';

export type InstanceLockEvents = {
  /** Another start was refused, and has handed this over. */
  'second-instance': [start: unknown];
};

/** Lets one process at a time be the running application, in whichever shell. */
export interface InstanceLock extends Notices<InstanceLockEvents> {
  /** Whether this is the only running instance. When it is not, the running one is given the record; the caller then ends. */
  request(start: unknown): Promise<boolean>;
  /** The next start is granted the lock, also while this process still lives. */
  release(): void;
}
