/** A provider that can be pinned to the status bar. */
export interface PinOption {
  /** The provider's id. */
  value: string;
  label: string;
  pinned: boolean;
}
