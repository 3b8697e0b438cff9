import type { IconType } from '@velkor-desktop/ui';
import type { ConfirmationOptions } from '../dialogs/withConfirmation.ts';

/** Something that can be done with the selected rows of a list. */
export interface BulkAction<Row> {
  icon: IconType;
  /** The button's accessible name; its title when not given. */
  label?: string;
  title: (selected: readonly Row[]) => string;
  /** Stands on the button. */
  text?: string;
  isEnabled?: (selected: readonly Row[]) => boolean;
  run: (selected: readonly Row[]) => unknown;
  /** Asked before, unless the user doesn't want to be asked: "Are you sure you want to …?" */
  question?: ConfirmationOptions & { text: (selected: readonly Row[]) => string };
}
