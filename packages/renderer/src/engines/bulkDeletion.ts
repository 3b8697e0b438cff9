import { faTrash } from '@fortawesome/free-solid-svg-icons';
import { capitalizeFirst } from '../text/capitalizeFirst.ts';
import type { BulkAction } from './BulkAction.ts';

/**
 * Deletes the selected rows, all at once; each shows itself how it goes.
 * @param kind what one is called, such as "volume"
 */
export function bulkDeletion<Row>(kind: string, remove: (row: Row) => Promise<unknown>): BulkAction<Row> {
  return {
    icon: faTrash,
    title: ({ length }) => `Delete ${length} selected items`,
    run: selected => Promise.all(selected.map(remove)),
    question: {
      text: ({ length }) => `delete ${length} ${kind}${length > 1 ? 's' : ''}`,
      title: `Delete ${capitalizeFirst(kind)}s?`,
      variant: 'delete',
    },
  };
}
