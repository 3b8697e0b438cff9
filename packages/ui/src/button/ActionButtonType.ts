/**
 * Names the looks that a button can have; the style code treats `tab` apart from the other four.
 */
export type ActionButtonType = 'primary' | 'secondary' | 'danger' | 'link' | 'tab';
