/*
 * Turns the help entries of the product configuration into items with an action, and answers the
 * page's request for them once init has been called. The list is built anew for each request, and
 * an entry without an action becomes a disabled heading.
 */
import { helpMenu } from '@velkor-desktop/core-api/bridge/helpMenu';
import type { HelpMenuItem } from '@velkor-desktop/core-api/help-menu-item';
import { ActionKind } from '@velkor-desktop/core-api/index';
import { inject, injectable } from 'inversify';
import { type IpcHandle, IpcHandleType } from '../ipc/IpcHandle.ts';
import { type HelpMenuItemConfig, ProductConfiguration } from '../product/ProductConfiguration.ts';

/** Gives the page the entries of the product's help menu. */
@injectable()
export class HelpMenu {
  constructor(
    @inject(IpcHandleType) private readonly ipcHandle: IpcHandle,
    @inject(ProductConfiguration) private readonly product: Pick<ProductConfiguration, 'helpMenu'>,
  ) {}

  init(): void {
    this.ipcHandle(helpMenu.channel('helpMenuGetItems'), () => this.getItems());
  }

  getItems(): HelpMenuItem[] {
    return this.product.helpMenu.items.map(item => {
      const action = actionOf(item);
      return { icon: item.icon, title: item.title, tooltip: item.tooltip, action, enabled: Boolean(action) };
    });
  }
}

/**
 * A command comes before a link, so an entry with both runs the command and its link is dropped.
 */
function actionOf({ command, link }: HelpMenuItemConfig): HelpMenuItem['action'] {
  if (command) return { kind: ActionKind.COMMAND, parameter: command };
  if (link) return { kind: ActionKind.LINK, parameter: link };
  return undefined;
}
