import type { Application } from './Application.ts';
import type { DesktopNotification, DesktopNotificationOptions } from './DesktopNotification.ts';
import type { Dialogs } from './Dialogs.ts';
import type { Displays } from './Displays.ts';
import type { Image, Images } from './Images.ts';
import type { InstanceLock } from './InstanceLock.ts';
import type { Menus } from './Menus.ts';
import type { Notices } from './Notices.ts';
import type { Pages } from './Page.ts';
import type { PageMessages } from './PageMessages.ts';
import type { Secrets } from './Secrets.ts';
import type { Theme } from './Theme.ts';
import type { Tray } from './Tray.ts';
import type { Updater } from './Updater.ts';
import type { Windows } from './Window.ts';

/** The desktop, as the main process sees it. What a shell can't offer is absent. */
export interface Shell {
  readonly app: Application;
  readonly instanceLock: InstanceLock;
  readonly windows: Windows;
  readonly pages: Pages;
  readonly messages: PageMessages;
  readonly menus: Menus;
  readonly dialogs: Dialogs;
  readonly displays: Displays;
  readonly images: Images;
  readonly theme: Theme;
  readonly secrets: Secrets;
  readonly clipboard: { writeText(text: string): Promise<void>; readText(): Promise<string> };
  /** Opens an address with the program that the system has for it. */
  openExternal(url: string): Promise<void>;
  createNotification(options: DesktopNotificationOptions): DesktopNotification;
  /** The application's entry in the Start menu of Windows, by which that knows whose notifications it shows. */
  createStartMenuEntry?(appUserModelId: string): void;
  createTray?(image: Image | string): Tray;
  readonly updater?: Updater;
  /** Tells that the application is about to quit to install an update. */
  readonly updateNotices?: Notices<{ 'before-quit-for-update': [] }>;
}
