import type { EngineOrigin } from '@velkor-desktop/core-api/engine-info';
import type { PodContainer } from '@velkor-desktop/core-api/pod-info';
import type { ActionTraces } from '../stores/ActionTraces.ts';

/** An engine's pod as every screen shows it. */
export interface PodInfoUI extends EngineOrigin, ActionTraces {
  id: string;
  shortId: string;
  name: string;
  /** The engine's word in upper case, or what an action is about to make of the pod. */
  status: string;
  created: string;
  /** As it was when the record was made. */
  age: string;
  containers: PodContainer[];
  selected?: boolean;
  node?: string;
  namespace?: string;
}
