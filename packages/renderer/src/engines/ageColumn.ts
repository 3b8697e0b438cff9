/*
 * Builds the age column for any kind of listed object, given a function that finds its creation
 * date.
 */
import { Column, DurationColumn } from '@velkor-desktop/ui';

interface AgeColumnOptions {
  title?: string;
  width?: string;
  givesWay?: number;
}

/** Says for how long the listed objects have been there, the newest first. */
export function ageColumn<Listed>(
  getCreation: (listed: Listed) => Date | undefined,
  { title = 'Age', width = 'minmax(6rem, 1fr)', givesWay = 4 }: AgeColumnOptions = {},
): Column<Listed, Date | undefined> {
  // An object without a date counts as created in 1970, so the comparator puts it after the dated
  // ones.
  const getTime = (listed: Listed): number => getCreation(listed)?.getTime() ?? 0;
  return new Column<Listed, Date | undefined>(title, {
    width,
    givesWay,
    renderer: DurationColumn,
    renderMapping: getCreation,
    comparator: (first, second) => getTime(second) - getTime(first),
  });
}
