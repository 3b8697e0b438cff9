interface ClusterErrorDetails {
  /** The HTTP status of the refusal; absent when the cluster gave no answer. */
  status?: number;
  /** The API's own word for it, such as `NotFound` or `Expired`, or the system's code. */
  reason?: string;
  cause?: unknown;
}

/** Why a cluster didn't do what it was asked, in its own words where it has some. */
export class ClusterError extends Error {
  override readonly name = 'ClusterError';
  readonly status: number | undefined;
  readonly reason: string | undefined;

  constructor(message: string, { status, reason, cause }: ClusterErrorDetails = {}) {
    super(message, { cause });
    this.status = status;
    this.reason = reason;
  }
}
