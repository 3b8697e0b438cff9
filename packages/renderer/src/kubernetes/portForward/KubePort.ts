/** A port of a workload, as its details show it. */
export interface KubePort {
  name?: string;
  value: number;
  /** TCP unless told otherwise. */
  protocol?: string;
  displayValue: string;
}
