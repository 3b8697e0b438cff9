export interface CommandEvents {
  /** The command palette has more entries. */
  'commands-added': [];
  'commands-removed': [];

  /** When-clauses can ask for the value. */
  'context-value-updated': [{ key: string; value: unknown }];
  'context-key-removed': [{ key: string }];
}
