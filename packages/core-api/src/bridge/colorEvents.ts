export interface ColorEvents {
  /** A colour was added, or the user chose another theme. */
  'color-updated': [];
}
