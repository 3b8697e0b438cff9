/*
 * Copies answers of the version checks into context values under `velkor.` keys. The values stay
 * as written, so a change of the engine's version needs another call.
 */
import { context } from '@velkor-desktop/api';
import {
  isLibkrunSupported,
  isRootfulMachineInitSupported,
  isStartNowAtMachineInitSupported,
  isUserModeNetworkingSupported,
  isVelkor6OrLater,
} from './engineFeatures.ts';

/** Tells the forms, whose fields depend on it, what the installed engine can do. */
export function publishEngineFeatures(version: string): void {
  context.setValue('velkor.isRootfulMachineInitSupported', isRootfulMachineInitSupported(version));
  context.setValue('velkor.isStartNowAtMachineInitSupported', isStartNowAtMachineInitSupported(version));
  context.setValue('velkor.isUserModeNetworkingSupported', isUserModeNetworkingSupported(version));
  context.setValue('velkor.isLibkrunSupported', isLibkrunSupported(version));
  // Rests on the general check for 6.0.0, so '5.9.9' gives false.
  context.setValue('velkor.isImportNativeCASupported', isVelkor6OrLater(version));
}
