import type { EngineType } from '@velkor-desktop/core-api/engine-info';
import type { ContainerInfoUI } from '../containers/ContainerInfoUI.ts';

/** The containers of one compose project on one engine. */
export interface ComposeInfoUI {
  /** The project's. */
  name: string;
  engineId: string;
  engineType: EngineType;
  /** `RUNNING` or `STOPPED`, or what an action is about to make of the group. */
  status: string;
  actionInProgress?: boolean;
  /** Why the last action failed. */
  actionError?: string;
  containers: ContainerInfoUI[];
}
