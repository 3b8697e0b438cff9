import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';

/** An entry of the tray's menu. */
export interface MenuItem {
  /** The command that a click runs, with the label as its one argument. */
  id: string;
  label?: string;
  type?: 'normal' | 'separator' | 'submenu' | 'checkbox' | 'radio';
  checked?: boolean;
  enabled?: boolean;
  visible?: boolean;
  submenu?: MenuItem[];
}

/** The application's icon in the system's tray. */
export interface TrayNamespace {
  /** Takes the place of an earlier item of the same id. */
  registerMenuItem(item: MenuItem): Disposable;
  /** Adds the item to a provider's own part of the menu. */
  registerProviderMenuItem(providerId: string, item: MenuItem): Disposable;
}
