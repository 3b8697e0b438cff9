/**
 * Maps tool events to their values; creation carries no id.
 */
export interface CliToolEvents {
  'cli-tool-create': [];
  'cli-tool-change': [toolId: string];
  'cli-tool-remove': [toolId: string];
}
