import { z } from 'zod';
import type { IconSource } from './icon-source.ts';

/** A menu entry as an extension's manifest gives it. */
export const MenuSchema = z.object({
  command: z.string(),
  title: z.string(),
  /** A when-clause: without it the entry is always shown. */
  when: z.string().optional(),
  /** A when-clause: the entry is shown disabled while it holds. */
  disabled: z.string().optional(),
  icon: z.string().optional(),
});

/** An entry that an extension adds to the actions of a kind of object; its command's own icon comes first. */
export interface MenuContribution extends Omit<z.infer<typeof MenuSchema>, 'icon'> {
  icon?: IconSource;
}
