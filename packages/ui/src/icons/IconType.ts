import type { IconDefinition } from '@fortawesome/fontawesome-common-types';
import type { Component } from 'svelte';

export type { IconDefinition };

/** "xs", "sm", "lg", "2x" for glyphs of the font-icon set, pixels for images, any length for drawings. */
export type IconSize = string | number;

/** What every component takes that can be handed over as an icon. */
export interface DrawingProps {
  size?: IconSize;
  class?: string;
  style?: string;
}

export interface ThemedIconImage {
  light: string;
  dark: string;
}

/** A text is the class of an icon font ("fas fa-cube", "vendor-icon") or else the source of an image. */
export type IconType = IconDefinition | ThemedIconImage | Component<DrawingProps> | string;
