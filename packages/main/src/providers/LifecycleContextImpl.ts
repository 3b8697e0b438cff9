/*
 * Gives each lifecycle context a buffered logger of its own.
 */
import type { LifecycleContext } from '@velkor-desktop/api';
import { BufferedLogger } from './BufferedLogger.ts';

export class LifecycleContextImpl implements LifecycleContext {
  readonly log = new BufferedLogger();
}
