/*
 * Lets the troubleshooting handler answer the requests that pages send by the `troubleshooting`
 * contract of the bridge.
 */
import { troubleshooting } from '@velkor-desktop/core-api/bridge/troubleshooting';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { TroubleshootingHandler } from './TroubleshootingHandler.ts';

export function handleTroubleshootingRequests(requests: PageRequests, handler: TroubleshootingHandler): void {
  requests.answer(troubleshooting, handler);
}
