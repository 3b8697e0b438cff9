import type { V1Status, V1StatusDetails } from '@kubernetes/client-node';

/** An answer that says why the cluster doesn't do what it was asked for. */
export class ClusterFailure extends Error {
  readonly code: number;
  readonly reason: string;
  readonly details: V1StatusDetails | undefined;

  constructor(code: number, reason: string, message: string, details?: V1StatusDetails) {
    super(message);
    this.code = code;
    this.reason = reason;
    this.details = details;
  }

  get status(): V1Status {
    return {
      kind: 'Status',
      apiVersion: 'v1',
      metadata: {},
      status: 'Failure',
      message: this.message,
      reason: this.reason,
      details: this.details,
      code: this.code,
    };
  }
}
