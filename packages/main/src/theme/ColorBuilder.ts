import type { ColorWithAlpha } from './ColorWithAlpha.ts';

/** The values of a colour in the built-in themes. */
export interface ColorDefinition {
  light: string;
  dark: string;
  /** The light value when there is none. */
  hcLight?: string;
  /** The dark value when there is none. */
  hcDark?: string;
}

/** A colour that has a value of its own in every built-in theme. */
export interface NamedColorDefinition extends Required<ColorDefinition> {
  id: string;
}

/** Defines a colour, translucent ones included. */
export class ColorBuilder {
  readonly #id: string;
  #light?: ColorWithAlpha;
  #dark?: ColorWithAlpha;
  #hcLight?: ColorWithAlpha;
  #hcDark?: ColorWithAlpha;

  constructor(id: string) {
    this.#id = id;
  }

  withLight(color: ColorWithAlpha): this {
    this.#light = color;
    return this;
  }

  withDark(color: ColorWithAlpha): this {
    this.#dark = color;
    return this;
  }

  withHcLight(color: ColorWithAlpha): this {
    this.#hcLight = color;
    return this;
  }

  withHcDark(color: ColorWithAlpha): this {
    this.#hcDark = color;
    return this;
  }

  build(): NamedColorDefinition {
    if (!this.#light || !this.#dark) throw new Error(`Color definition for ${this.#id} is incomplete.`);
    return {
      id: this.#id,
      light: this.#light.toString(),
      dark: this.#dark.toString(),
      hcLight: (this.#hcLight ?? this.#light).toString(),
      hcDark: (this.#hcDark ?? this.#dark).toString(),
    };
  }
}
