/** The machine's network. */
export interface NetNamespace {
  /** The first free port from the given one on. */
  getFreePort(startPort?: number): Promise<number>;
}
