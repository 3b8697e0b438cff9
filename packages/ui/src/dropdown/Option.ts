/*
 * Describes one dropdown entry; value and label are required, icon optional.
 */
import type { IconType } from '../icons/IconType.ts';

export interface Option {
  value: string;
  label: string;
  icon?: IconType;
}
