import { faTrash } from '@fortawesome/free-solid-svg-icons';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { showFailure } from '../dialogs/showFailure.ts';
import { capitalizeFirst } from '../text/capitalizeFirst.ts';
import type { BulkAction } from './BulkAction.ts';

/**
 * Deletes the selected rows; each shows itself how it goes.
 * @param kind what one is called, such as "volume"
 * @param remove answers with the failures, if there were any
 * @param kinds what several are called
 */
export function bulkDeletion<Row>(
  kind: string,
  remove: (rows: readonly Row[]) => Promise<readonly (Error | undefined)[]>,
  kinds = `${kind}s`,
): BulkAction<Row> {
  const title = capitalizeFirst(kinds);
  return {
    icon: faTrash,
    title: ({ length }) => `Delete ${length} selected items`,
    run: async selected => {
      const failures = (await remove(selected)).filter(failure => failure !== undefined);
      if (failures.length === 0) return;
      for (const failure of failures) console.error(`error while removing ${kind}`, failure);
      const reasons = new Set(failures.map(messageOf));
      const count = `${failures.length} of ${selected.length} ${kinds}`;
      // The deletion is over, whenever this is read.
      void showFailure(`Delete ${title} Failed`, `Error while deleting ${count}: ${[...reasons].join('; ')}`);
    },
    question: {
      text: ({ length }) => `delete ${length} ${length > 1 ? kinds : kind}`,
      title: `Delete ${title}?`,
      variant: 'delete',
    },
  };
}
