/** Where an icon's picture is: one address, or one for each kind of theme. */
export type IconSource = string | { light: string; dark: string };
