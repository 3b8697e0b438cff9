import type { IconSource } from './icon-source.ts';

/** A command as services and extensions offer it in the command palette. */
export interface CommandInfo {
  /** The command's id; an entry without one is never offered. */
  command?: string;
  title?: string;
  /** Shown before the title. */
  category?: string;
  description?: string;
  icon?: IconSource;
  keybinding?: string;
  /** A when-clause. */
  enablement?: string;
}

export interface CommandPaletteEntry {
  /** The command's id. */
  id: string;
  title?: string;
  /** A when-clause. */
  enablement?: string;
}

/** A tab of the command palette. */
export interface SearchOptionConfig {
  category: string;
  text: string;
  placeholder: string;
}
