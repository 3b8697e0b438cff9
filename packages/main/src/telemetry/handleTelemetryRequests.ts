/*
 * Connects the page's telemetry requests to the telemetry object. A page visit becomes an event
 * called `page` with the visited page's name as its property.
 */
import { telemetry as area } from '@velkor-desktop/core-api/bridge/telemetry';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { Telemetry } from './Telemetry.ts';

export function handleTelemetryRequests(requests: PageRequests, telemetry: Telemetry): void {
  requests.answer(area, telemetry, {
    page: (name: string) => telemetry.track('page', { name }),
    configure: () => telemetry.configureTelemetry(),
  });
}
