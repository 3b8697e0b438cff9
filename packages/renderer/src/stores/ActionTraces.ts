/** What a record tells of the last action on its object. */
export interface ActionTraces {
  actionInProgress?: boolean;
  /** Why the last action failed. */
  actionError?: string;
}
