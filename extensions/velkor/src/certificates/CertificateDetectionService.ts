import type { TelemetryLogger } from '@velkor-desktop/api';

/** Finds out whether the user has certificates of their own for registries. */
export class CertificateDetectionService {
  constructor(
    readonly telemetryLogger: TelemetryLogger,
    readonly options: { enableTelemetry: boolean },
  ) {}

  async detectCustomCertificates(): Promise<void> {}
}
