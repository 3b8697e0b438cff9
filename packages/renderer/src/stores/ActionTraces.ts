/** What a record tells of the last action on its object. */
export interface ActionTraces {
  actionInProgress?: boolean;
  /** Why the last action failed. */
  actionError?: string;
  /** Why the last action with the whole group of the object failed, which says nothing of the object alone. */
  groupError?: string;
}
