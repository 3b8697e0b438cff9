export interface ContainerfileInfo {
  /** The names of its build stages, in their order. */
  targets: string[];
}
