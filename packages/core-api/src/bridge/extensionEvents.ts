import type { ContributionInfo } from '../contribution-info.ts';

export interface ExtensionEvents {
  /** Every service can be asked; `true`, as text. */
  'starting-extensions': [ready: string];
  /** All extensions have been started, or have failed to. */
  'extensions-started': [];

  'extension-starting': [];
  'extension-started': [];
  'extension-stopping': [];
  'extension-stopped': [];
  'extension-removed': [];
  /** Their updates, or whether they are updated automatically. */
  'extensions-updated': [];
  'extensions-development-folders-changed': [];
  'refresh-catalog': [];
  'explore-features-loaded': [];

  'icon-update': [];
  'font-update': [];
  /** The ids of what all extensions have declared to provide. */
  'feature-registry:features-updated': [features: string[]];
  /** An extension's sign-in: the provider, its sessions, or who may use them. */
  'authentication-provider-update': [{ id: string }];

  /** All pages of Docker Desktop extensions. */
  'contribution-register': [contributions: ContributionInfo[]];
  'contribution-unregister': [contribution: ContributionInfo];
  /** A Docker Desktop extension has something to say. */
  'toast:handler': [{ type: 'success' | 'warning' | 'error'; message: string }];
}
