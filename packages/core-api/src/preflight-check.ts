/** A check, before an installation or update, that has begun. */
export interface PreflightCheckStart {
  name: string;
}

export interface PreflightCheckResult extends PreflightCheckStart {
  successful: boolean;
  /** A check that failed as a warning doesn't stop the installation. */
  severity?: 'warning' | 'error';
  description?: string;
  docLinksDescription?: string;
  docLinks?: { title: string; url: string }[];
}

export interface PreflightCheckReporter {
  startCheck: (check: PreflightCheckStart) => void;
  endCheck: (check: PreflightCheckResult) => void;
}
