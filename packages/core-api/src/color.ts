/** A named colour of the user interface, as one theme shows it. */
export interface ColorInfo {
  id: string;
  /** The custom property that carries the colour in pages: `--kx-` and the id. */
  cssVar: string;
  /** A CSS colour. */
  value: string;
}

export interface ThemeInfo {
  isDark: boolean;
  isHighContrast: boolean;
}
