/*
 * Answers the page's request for the context with the values that the registry holds at that
 * moment.
 */
import { context } from '@velkor-desktop/core-api/bridge/context';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { ContextRegistry } from './ContextRegistry.ts';

export function handleContextRequests(requests: PageRequests, contextRegistry: ContextRegistry): void {
  requests.answer(context, { contextCollectAllValues: () => contextRegistry.collectAllValues() });
}
