/*
 * Connects the page's documentation requests to the service; refreshDocumentationItems gets its
 * own handler because the service's method has another name.
 */
import { documentation } from '@velkor-desktop/core-api/bridge/documentation';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { DocumentationService } from './DocumentationService.ts';

export function handleDocumentationRequests(requests: PageRequests, service: DocumentationService): void {
  requests.answer(documentation, service, {
    refreshDocumentationItems: () => service.refreshDocumentation(),
  });
}
