/*
 * Ties the page's `containerfileGetInfo` request to the function that parses the file at the path
 * it is given.
 */
import { containerfile } from '@velkor-desktop/core-api/bridge/containerfile';
import type { PageRequests } from '../ipc/PageRequests.ts';
import { readContainerfileInfo } from './readContainerfileInfo.ts';

/** Answers the page's requests about Containerfiles. */
export function handleContainerfileRequests(requests: PageRequests): void {
  requests.answer(containerfile, { containerfileGetInfo: readContainerfileInfo });
}
