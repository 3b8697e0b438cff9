import {
  ContainerGroupInfoTypeUI,
  type ContainerGroupInfoUI,
  type ContainerInfoUI,
} from './ContainerInfoUI.ts';

export type ListedRecord = ContainerGroupInfoUI | ContainerInfoUI;

/**
 * A row of the containers list. It stays while the engine's records come and go, and with it what the user has selected,
 * the focus and an open menu.
 */
export class ContainerRow<Listed extends ListedRecord = ListedRecord> {
  record: Listed;
  containers: readonly ContainerRow<ContainerInfoUI>[] = $state.raw([]);
  selected = $state(false);

  constructor(record: Listed) {
    this.record = $state.raw(record);
  }

  get name(): string {
    return this.record.name;
  }
}

/** The rows for the groups, in the same order. What had a row before keeps it. */
export function updateContainerRows(
  previous: readonly ContainerRow[],
  groups: readonly ContainerGroupInfoUI[],
): ContainerRow[] {
  const rows = new Map(previous.map(row => [row.record.id, row]));
  return groups.map(group => {
    const [first] = group.containers;
    if (group.type === ContainerGroupInfoTypeUI.STANDALONE && first) return takeRow(rows, first);
    const row = takeRow<ListedRecord>(rows, group);
    const containers = new Map(row.containers.map(row => [row.record.id, row]));
    row.containers = group.containers.map(container => takeRow(containers, container));
    return row;
  });
}

function takeRow<Listed extends ListedRecord>(
  rows: ReadonlyMap<string, ContainerRow<Listed>>,
  record: Listed,
): ContainerRow<Listed> {
  const row = rows.get(record.id);
  if (!row) return new ContainerRow(record);
  row.record = record;
  return row;
}
