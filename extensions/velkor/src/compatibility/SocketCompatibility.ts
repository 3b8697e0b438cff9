/** Makes programs that look for Docker's socket find the Velkor engine. */
export interface SocketCompatibility {
  /** What switching it does, in one sentence. */
  readonly details: string;
  isEnabled(): boolean;
  enable(): Promise<void>;
  disable(): Promise<void>;
  /** Offers the opposite of the current state. */
  tooltipText(): string;
}
