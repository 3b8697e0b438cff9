import {
  commands,
  configuration,
  type Disposable,
  type DisposableLike,
  env,
  type NotificationOptions,
  type TelemetryLogger,
  window,
} from '@velkor-desktop/api';
import { askForDisguise, isDisguisedVelkor } from '../compatibility/isDisguisedVelkor.ts';
import type { SocketCompatibility } from '../compatibility/SocketCompatibility.ts';

const SILENCING_SETTING = 'setting.doNotShowMacHelperNotification';

const SETUP: NotificationOptions = {
  title: 'Velkor needs to be set up',
  body: 'The Velkor extension is installed, yet requires configuration. Some features might not function optimally.',
  type: 'info',
  markdownActions:
    ':button[Set up]{href=/preferences/onboarding/velkor-desktop.velkor title="Set up Velkor"}',
  highlight: true,
  silent: true,
};

const MAC_HELPER: NotificationOptions = {
  title: 'Velkor Mac Helper needs to be set up',
  body: 'The Velkor Mac Helper is not set up, some features might not function optimally.',
  type: 'info',
  markdownActions:
    ':button[Enable]{command=velkor.socketCompatibilityMode} &nbsp; :button[Do not show again]{command=velkor.doNotShowMacHelperNotification}',
  highlight: true,
  silent: true,
};

const UNDISGUISED_SOCKET: NotificationOptions = {
  title: 'Docker socket is not disguised correctly',
  body: 'The Docker socket (/var/run/docker.sock) is not being properly disguised by Velkor. This could potentially cause docker-compatible tools to fail. Please disable any conflicting tools and re-enable Docker Compatibility.',
  type: 'error',
  markdownActions:
    ':button[Docker compatibility settings]{href=/preferences/docker-compatibility title="Docker Compatibility settings"}',
  highlight: true,
  silent: true,
};

/**
 * The cards with which the extension asks for the user's attention. Each is shown once for as long as its reason lasts, and the
 * one about the socket only once: other programs may take the socket again and again.
 */
export class ExtensionNotifications {
  /** Off while an update replaces the engine. */
  shouldNotifySetup = true;
  /** The user has set the helper aside. */
  doNotShowMacHelperSetup = false;
  readonly #shown = new Map<NotificationOptions, DisposableLike>();

  constructor(
    private readonly telemetryLogger: Pick<TelemetryLogger, 'logError'>,
    private readonly socketCompatibility?: Pick<SocketCompatibility, 'isEnabled'>,
    private readonly isDisguised = isDisguisedVelkor,
  ) {}

  /** Lets the user silence the notification about the helper for good. */
  setupNotificationMacVelkor(): Disposable {
    const settings = configuration.getConfiguration('velkor');
    this.doNotShowMacHelperSetup = settings.get(SILENCING_SETTING, false);
    return commands.registerCommand('velkor.doNotShowMacHelperNotification', async () => {
      await settings.update(SILENCING_SETTING, true);
      this.doNotShowMacHelperSetup = true;
      this.#withdraw(MAC_HELPER);
    });
  }

  /** Offers to set the engine up; once until the card is withdrawn. */
  notifySetupVelkor(): void {
    if (this.shouldNotifySetup) this.#show(SETUP);
  }

  /** On Linux the engine needs no machines. */
  notifySetupVelkorNotLinux(): void {
    if (!env.isLinux) this.notifySetupVelkor();
  }

  disposeNotification(): void {
    this.#withdraw(SETUP);
  }

  /** Tells when Docker's tools don't find the engine on macOS. */
  async checkMacSocket(): Promise<void> {
    const isEnabled = this.socketCompatibility?.isEnabled();
    if (isEnabled === undefined || (!isEnabled && this.doNotShowMacHelperSetup)) return;
    if (isEnabled) this.#withdraw(MAC_HELPER);
    const isDisguised = await askForDisguise(this.telemetryLogger, this.isDisguised, isEnabled);
    if (isDisguised === undefined) return;
    const problem = isEnabled ? UNDISGUISED_SOCKET : MAC_HELPER;
    for (const card of [UNDISGUISED_SOCKET, MAC_HELPER]) {
      if (isDisguised || card !== problem) this.#withdraw(card);
      // The user may have answered in the meantime.
      else if (isEnabled || !this.doNotShowMacHelperSetup) this.#show(card);
    }
  }

  #show(card: NotificationOptions): void {
    if (!this.#shown.has(card)) this.#shown.set(card, window.showNotification(card));
  }

  #withdraw(card: NotificationOptions): void {
    this.#shown.get(card)?.dispose();
    if (card !== UNDISGUISED_SOCKET) this.#shown.delete(card);
  }
}
