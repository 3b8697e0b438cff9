import { type ApiSender, ApiSenderType } from '@velkor-desktop/core-api/api-sender';
import { type ExperimentalFeature, IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import type { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import type { MessageBoxAnswer, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';
import { inject, injectable, preDestroy } from 'inversify';
import { keyToLabel } from '../configuration/keyToLabel.ts';
import { MessageBox } from '../dialogs/MessageBox.ts';
import { Host } from '../host/Host.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { ExternalLinks } from '../links/ExternalLinks.ts';

const DAY = 86_400_000;

const SHARE = 'Share Feedback on GitHub';
const LATER = 'Remind me later';
const LATER_CHOICES = ['Remind me tomorrow', 'Remind me in 2 days', "Don't show again"];

interface Reminder {
  /** When to ask, in milliseconds since 1970; without a time the user is asked at the next occasion. */
  remindAt?: number;
  /** The user doesn't want to be asked again. */
  disabled: boolean;
}

/**
 * Asks users of an experimental feature now and then how they like it. When to ask next is kept in the feature's own
 * setting, beside whatever else that holds.
 */
@injectable()
export class ExperimentalFeatureFeedbackHandler {
  /** By the key of the feature's setting. */
  readonly #reminders = new Map<string, Reminder>();
  #registrations: Disposable[] = [];

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(MessageBox) private readonly messageBox: Pick<MessageBox, 'showMessageBox'>,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(ApiSenderType) private readonly apiSender: ApiSender,
    @inject(ExternalLinks) private readonly externalLinks: Pick<ExternalLinks, 'openExternal'>,
    @inject(Host) private readonly host: Pick<Host, 'now'>,
  ) {}

  init(): void {
    const setting = this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.feedback',
        title: 'Feedback reminder',
        type: 'object',
        properties: {
          'feedback.dialog': {
            description: 'Show periodic feedback reminder for experimental features',
            type: 'boolean',
            default: true,
          },
        },
      },
    ]);
    for (const key of Object.keys(this.configurationRegistry.getConfigurationProperties())) {
      const value = this.#valueOf(key);
      if (!this.#featureOf(key).githubDiscussionLink || !value) continue;
      const reminder = toReminder(value);
      this.#reminders.set(key, reminder);
      // Somebody who has just switched a feature on has nothing to say about it yet.
      if (!reminder.remindAt && !reminder.disabled) this.setTimestamp(key, 2);
    }
    const started = this.apiSender.receive('extensions-started', () => this.showFeedbackDialog());
    this.#registrations = [setting, started];
  }

  #valueOf(key: string): unknown {
    return this.configurationRegistry.getConfiguration().get(key);
  }

  #featureOf(key: string): ExperimentalFeature {
    return this.configurationRegistry.getConfigurationProperties()[key]?.experimental ?? {};
  }

  /** Asks about every feature whose time has come. */
  showFeedbackDialog(): void {
    if (this.#valueOf('feedback.dialog') === false) return;
    const now = this.host.now().getTime();
    for (const [key, { remindAt = 0, disabled }] of this.#reminders) {
      const discussion = this.#featureOf(key).githubDiscussionLink;
      if (!discussion || disabled || remindAt > now) continue;
      this.#ask(key, discussion).catch((error: unknown) => {
        console.error('Unable to show the experimental feature feedback dialog', error);
      });
    }
  }

  async #ask(key: string, discussion: string): Promise<void> {
    const answer = await this.messageBox.showMessageBox(this.#createDialog(key, discussion));
    const option = await this.#follow(answer, key, discussion);
    this.telemetry.track('experimentalFeatureFeedback', { option });
  }

  #createDialog(key: string, discussion: string): MessageBoxOptions {
    const title = keyToLabel(key);
    const { image } = this.#featureOf(key);
    const thumbs = ['fa-thumbs-up', 'fa-thumbs-down'].map(
      icon => `:button[${icon}]{command=openExternal args='${JSON.stringify([discussion])}'}`,
    );
    return {
      title: 'Share Feedback',
      message: `We are testing something new!\n\nHow's your experience so far with [${title}](${discussion})? Let us know on GitHub!`,
      type: 'info',
      buttons: [
        { type: 'dropdownButton', heading: LATER, buttons: LATER_CHOICES },
        { type: 'iconButton', label: SHARE, icon: 'fas fa-arrow-up-right-from-square' },
      ],
      defaultId: 1,
      footerMarkdownDescription: image
        ? `:image[${title}]{src="${image}" title="${title}"}`
        : thumbs.join(' '),
    };
  }

  /** Does what the user has chosen, and names it. */
  async #follow(
    { response, dropdownIndex = -1 }: MessageBoxAnswer,
    key: string,
    discussion: string,
  ): Promise<string> {
    if (response === SHARE) {
      await this.externalLinks.openExternal(discussion);
      this.setTimestamp(key);
      return SHARE;
    }
    if (response !== LATER) {
      this.setTimestamp(key, 2);
      return 'Dismissed';
    }
    if (dropdownIndex === 0 || dropdownIndex === 1) {
      this.setTimestamp(key, dropdownIndex + 1);
    } else {
      this.disableFeature(key);
    }
    return LATER_CHOICES[dropdownIndex] ?? 'Unknown option';
  }

  /** Asks again after so many days; without a number, at the next occasion. */
  setTimestamp(key: string, days?: number): void {
    const remindAt = days === undefined ? undefined : this.host.now().getTime() + days * DAY;
    this.#update(key, { remindAt, disabled: this.#reminders.get(key)?.disabled ?? false });
  }

  /** Never asks about the feature again. */
  disableFeature(key: string): void {
    this.#update(key, { ...this.#reminders.get(key), disabled: true });
  }

  #update(key: string, reminder: Reminder): void {
    this.#reminders.set(key, reminder);
    this.save(key, reminder).catch((error: unknown) => {
      console.error('Got error when saving timestamps for experimental features:', error);
    });
  }

  async save(key: string, { remindAt, disabled }: Reminder): Promise<void> {
    const value = this.#valueOf(key);
    // Only an object has room for the reminder. The user may also have switched the feature off meanwhile.
    if (typeof value !== 'object' || value === null) return;
    await this.configurationRegistry.getConfiguration().update(key, { ...value, remindAt, disabled });
  }

  @preDestroy()
  dispose(): void {
    for (const registration of this.#registrations.splice(0)) registration.dispose();
  }
}

function toReminder(value: unknown): Reminder {
  const { remindAt, disabled }: { remindAt?: unknown; disabled?: unknown } =
    typeof value === 'object' && value !== null ? value : {};
  return {
    remindAt: typeof remindAt === 'number' ? remindAt : undefined,
    disabled: disabled === true,
  };
}
