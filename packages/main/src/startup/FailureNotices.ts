/*
 * Connects two sources of file trouble, saving the settings and reading the kubeconfig, to the
 * notification registry. init hands notifyOfFailures an event and a function that builds the
 * notice, and nothing is kept here afterwards.
 */
import { quoteAsCode } from '@velkor-desktop/core-api/quoteAsCode';
import { inject, injectable } from 'inversify';
import { ConfigurationRegistry } from '../configuration/ConfigurationRegistry.ts';
import { KubernetesClient } from '../kubernetes/KubernetesClient.ts';
import { NotificationRegistry } from '../notifications/NotificationRegistry.ts';
import { notifyOfFailures } from '../notifications/notifyOfFailures.ts';

/** Tells of the user's files that can't be written or read, for as long as that is so. */
@injectable()
export class FailureNotices {
  constructor(
    @inject(NotificationRegistry) private readonly notifications: NotificationRegistry,
    @inject(ConfigurationRegistry) private readonly settings: ConfigurationRegistry,
    @inject(KubernetesClient) private readonly kubernetes: KubernetesClient,
  ) {}

  init(): void {
    // The text is built in a callback, so the file's path is looked up when a notice is wanted and
    // not at init.
    notifyOfFailures(this.notifications, this.settings.onDidSave, () => ({
      title: 'Settings are not saved',
      body: `What you change is lost at the next start, as ${quoteAsCode(this.settings.getSettingsFile())} can't be written`,
    }));
    // Same pattern, with the path taken from the client's current kubeconfig.
    notifyOfFailures(this.notifications, this.kubernetes.onDidReadKubeconfig, () => ({
      title: 'Unable to read the kubeconfig',
      body: `The clusters in ${quoteAsCode(this.kubernetes.getKubeconfig().fsPath)} can't be shown`,
    }));
  }
}
