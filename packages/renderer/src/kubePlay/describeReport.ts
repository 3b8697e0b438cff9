import type { KubePlayReport } from '@velkor-desktop/core-api/kube-play';

export interface KubePlaySummary {
  /** The report as JSON, without what says nothing. */
  text: string;
  podCount: number;
  /** Which pods there are but don't run, and why. */
  warning: string;
}

/** What people are shown of an engine's report. */
export function describeReport(report: KubePlayReport): KubePlaySummary {
  const pods = report.Pods ?? [];
  const errors = pods.flatMap(({ ContainerErrors }) => ContainerErrors ?? []);
  return {
    text: JSON.stringify(report, (_field, value: unknown) => value || undefined, 2),
    podCount: pods.length,
    warning:
      errors.length > 0 ? `The following pods were created but failed to start: ${errors.join(', ')}` : '',
  };
}
