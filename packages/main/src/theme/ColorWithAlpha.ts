import { formatCss, formatRgb, parse } from 'culori';

/** A CSS colour and how much of it shows, from 0 (nothing) to 1. */
export class ColorWithAlpha {
  readonly color: string;
  readonly alpha: number;

  constructor(color: string, alpha = 1) {
    if (!Number.isFinite(alpha) || alpha < 0 || alpha > 1) {
      throw new Error(`Alpha value must be between 0 and 1, got ${alpha}`);
    }
    this.color = color;
    this.alpha = alpha;
  }

  withAlpha(alpha: number): ColorWithAlpha {
    return new ColorWithAlpha(this.color, alpha);
  }

  /** As one CSS colour. An opaque colour stays as it was written. */
  toString(): string {
    if (this.alpha === 1) return this.color;
    const color = parse(this.color);
    if (!color) throw new Error(`Failed to parse color ${this.color}`);
    const translucent = { ...color, alpha: this.alpha };
    // Not every reader of the values knows color(srgb …), which formatCss makes of hexadecimal colours.
    return color.mode === 'rgb' ? formatRgb(translucent) : formatCss(translucent);
  }
}
