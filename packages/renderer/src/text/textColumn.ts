import { Column, SimpleColumn } from '@velkor-desktop/ui';
import { byText } from './byText.ts';

interface TextColumnOptions {
  width?: string;
  givesWay?: number;
  align?: 'right';
}

/** Shows a text of the listed objects, and sorts them by it. */
export function textColumn<Listed>(
  title: string,
  getText: (listed: Listed) => string,
  options: TextColumnOptions = {},
): Column<Listed, string> {
  return new Column<Listed, string>(title, {
    ...options,
    renderer: SimpleColumn,
    renderMapping: getText,
    comparator: byText(getText),
  });
}
