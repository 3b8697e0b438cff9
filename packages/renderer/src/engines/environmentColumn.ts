import { Column } from '@velkor-desktop/ui';
import { byText } from '../text/byText.ts';
import EngineNameCell from './EngineNameCell.svelte';

/** Says on which engine the listed objects are. */
export function environmentColumn<Listed extends { engineId: string }>(): Column<Listed> {
  return new Column<Listed>('Environment', {
    width: 'minmax(7rem, 1.5fr)',
    givesWay: 2,
    renderer: EngineNameCell,
    comparator: byText(({ engineId }) => engineId),
  });
}
