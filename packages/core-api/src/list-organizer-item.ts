/** A column of a table, where the user has put it. */
export interface ListOrganizerItem {
  id: string;
  label: string;
  enabled: boolean;
  /** The column's place among those that the table offers. */
  originalOrder: number;
}
