import { Column } from '@velkor-desktop/ui';
import { fromStore } from 'svelte/store';
import { providerInfos } from '../stores/providerInfos.ts';
import { byText } from '../text/byText.ts';
import EngineNameCell from './EngineNameCell.svelte';
import { getStartedConnections } from './getStartedConnections.ts';

const providers = fromStore(providerInfos);

/** Says on which engine the listed objects are. */
export function environmentColumn<Listed extends { engineId: string }>(): Column<Listed> {
  return new Column<Listed>('Environment', {
    width: 'minmax(min(7rem, 19%), 1.5fr)',
    /** Where several engines run, objects of the same name are told apart only by it. */
    get givesWay() {
      return getStartedConnections(providers.current).length > 1 ? 0 : 2;
    },
    renderer: EngineNameCell,
    comparator: byText(({ engineId }) => engineId),
  });
}
