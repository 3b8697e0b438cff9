import type { ActionKind } from './index.ts';

export interface HelpMenuItem {
  icon: string;
  title: string;
  tooltip?: string;
  /** The parameter is a command's id or an address. */
  action?: { kind: ActionKind; parameter: string };
  /** False for a heading. */
  enabled: boolean;
}
