/*
 * Offers the search for a free port, which needs nothing of the extension.
 */
import type { NetNamespace } from '@velkor-desktop/api';
import { getFreePort } from '../../ports/freePorts.ts';

export function createNet(): NetNamespace {
  return { getFreePort };
}
