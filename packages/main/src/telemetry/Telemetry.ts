import type { TelemetryLoggerOptions, TelemetrySender } from '@velkor-desktop/api';
import { IConfigurationRegistry } from '@velkor-desktop/core-api/configuration';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import type { FeedbackProperties } from '@velkor-desktop/core-api/feedback';
import { TelemetrySettings } from '@velkor-desktop/core-api/telemetry';
import type { TelemetryMessages } from '@velkor-desktop/core-api/telemetry-messages';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { DefaultConfiguration } from '../configuration/DefaultConfiguration.ts';
import { LockedConfiguration } from '../configuration/LockedConfiguration.ts';
import { Host } from '../host/Host.ts';
import { ShellType } from '../host/ShellType.ts';
import type { UsageTracker } from '../host/UsageTracker.ts';
import { ProductConfiguration } from '../product/ProductConfiguration.ts';
import type { AnalyticsClient, AnalyticsEvent, TrackedEvent } from './AnalyticsClient.ts';
import { CiDetection } from './CiDetection.ts';
import { createEventContext } from './createEventContext.ts';
import { createUserTraits } from './createUserTraits.ts';
import { SegmentAnalytics } from './SegmentAnalytics.ts';
import { TelemetryIdentity } from './TelemetryIdentity.ts';
import { createExtensionSender, TelemetryLogger } from './TelemetryLogger.ts';
import { TelemetryRules } from './TelemetryRules.ts';
import { withoutErrorDetails } from './withoutErrorDetails.ts';

const DEFAULT_DELAY_AGGREGATE = 10_000;
/** How long quitting waits for the last events. */
const FLUSH_TIMEOUT = 1500;
/** How many events wait for the user's answer, which may never come: the window can be closed without one. */
const MAXIMUM_WAITING = 500;

const CHECK = `${TelemetrySettings.SectionName}.${TelemetrySettings.Check}`;
const ENABLED = `${TelemetrySettings.SectionName}.${TelemetrySettings.Enabled}`;

type Properties = Record<string, unknown>;

interface PendingItem {
  eventName: string;
  properties?: Properties;
  /** Of an aggregated event, what its occurrences came with. */
  aggregated?: Properties[];
}

/** Records anonymously what the application is used for. Nothing leaves the machine before the user has agreed. */
@injectable()
export class Telemetry implements UsageTracker {
  readonly #isCIEnvironment: boolean;
  readonly #identity: TelemetryIdentity;
  readonly #rules: TelemetryRules;
  #client: Promise<AnalyticsClient> | undefined;
  #configuring: Promise<void> | undefined;

  /** Events wait until the user has agreed. A run that can't send any is silent. */
  #state: 'waiting' | 'sending' | 'silent' = 'waiting';
  #pendingItems: PendingItem[] = [];
  readonly #aggregateTimeoutEvents = new Map<string, { timer: NodeJS.Timeout; aggregated: Properties[] }>();

  readonly #onDidChangeTelemetryEnabled = new EventEmitter<boolean>();
  readonly onDidChangeTelemetryEnabled = this.#onDidChangeTelemetryEnabled.event;

  constructor(
    @inject(IConfigurationRegistry) private readonly configurationRegistry: IConfigurationRegistry,
    @inject(DefaultConfiguration) private readonly defaultConfiguration: DefaultConfiguration,
    @inject(LockedConfiguration) private readonly lockedConfiguration: LockedConfiguration,
    @inject(CiDetection) ciDetection: CiDetection,
    @inject(Host) private readonly host: Host,
    @inject(ProductConfiguration) private readonly product: ProductConfiguration,
    @inject(ShellType) private readonly shell: Pick<Shell, 'app'>,
    @inject(SegmentAnalytics) private readonly analytics: SegmentAnalytics,
  ) {
    this.#isCIEnvironment = ciDetection.isCIEnvironment();
    this.#identity = new TelemetryIdentity(host);
    this.#rules = new TelemetryRules(host);
  }

  init(): void {
    this.#registerSettings();
    this.configurationRegistry.onDidChangeConfiguration(({ key }) => {
      if (key === ENABLED) this.#onEnabledChanged();
    });

    if (!this.#canSend) {
      if (this.#isCIEnvironment) console.warn('CI environment detected: telemetry is disabled for this run.');
      this.#fallSilent();
      return;
    }
    if (this.configurationRegistry.getConfiguration().get(CHECK)) this.#start();
    for (const file of [this.defaultConfiguration, this.lockedConfiguration]) {
      const info = file.getTelemetryInfo();
      if (info) this.track(info.event, info.eventProperties);
    }
  }

  #registerSettings(): void {
    const { acceptMessage, info } = this.product.telemetry;
    this.configurationRegistry.registerConfigurations([
      {
        id: 'preferences.telemetry',
        title: 'Telemetry',
        type: 'object',
        properties: {
          [ENABLED]: {
            markdownDescription: info ? `${acceptMessage} [${info.link}](${info.url})` : acceptMessage,
            type: 'boolean',
            default: true,
          },
          [CHECK]: {
            description: 'Dialog prompt for telemetry',
            type: 'boolean',
            default: false,
            hidden: true,
          },
        },
      },
    ]);
  }

  /** A build without a key for the analytics service has nowhere to send to. */
  get #canSend(): boolean {
    return !this.#isCIEnvironment && this.product.telemetry.key !== '';
  }

  #start(): void {
    this.configureTelemetry().catch((error: unknown) => {
      console.error('Error initializing telemetry:', error);
    });
  }

  /** A choice in the preferences answers the question of the welcome page, too. */
  #onEnabledChanged(): void {
    const enabled = this.isTelemetryEnabled();
    if (enabled) this.#start();
    else this.#forget();
    this.configurationRegistry.updateConfigurationValue(CHECK, true).catch((error: unknown) => {
      console.error('Error storing that the user has answered about telemetry:', error);
    });
    this.#onDidChangeTelemetryEnabled.fire(enabled);
  }

  /** Nothing that the user did before refusing is sent any more, whatever they say later. */
  #forget(): void {
    this.#pendingItems = [];
    for (const { timer } of this.#aggregateTimeoutEvents.values()) clearTimeout(timer);
    this.#aggregateTimeoutEvents.clear();
    // Whoever wanted to send something has reported why there is no client.
    this.#client?.then(client => client.discard()).catch(() => {});
    this.#client = undefined;
  }

  #fallSilent(): void {
    this.#state = 'silent';
    this.#pendingItems = [];
  }

  isTelemetryEnabled(): boolean {
    return !this.#isCIEnvironment && this.configurationRegistry.getConfiguration().get(ENABLED) === true;
  }

  getTelemetryMessages(): TelemetryMessages {
    const { acceptMessage, info, privacy } = this.product.telemetry;
    return { acceptMessage, info, privacy };
  }

  /** The user has answered: sends what has waited, and from now on everything at once, if that is what they want. */
  configureTelemetry(): Promise<void> {
    this.#configuring ??= this.#configure().finally(() => {
      this.#configuring = undefined;
    });
    return this.#configuring;
  }

  async #configure(): Promise<void> {
    if (this.#state !== 'waiting' || !this.isTelemetryEnabled()) return;
    await this.#identify();
    if (!this.isTelemetryEnabled()) return;
    this.#state = 'sending';
    this.#send('startup', {}, 'Error sending startup event:');
    for (const { eventName, properties, aggregated } of this.#pendingItems.splice(0)) {
      this.#send(eventName, aggregated ? { aggregated } : properties, 'Error sending pending event:');
    }
  }

  async #identify(): Promise<void> {
    const client = await this.#connect();
    const anonymousId = await this.#identity.getUserId();
    client?.identify({ anonymousId, traits: await createUserTraits(this.host) });
  }

  async #connect(): Promise<AnalyticsClient | undefined> {
    if (!this.#canSend) return undefined;
    this.#client ??= this.analytics.connect(this.product.telemetry.key);
    return this.#client;
  }

  /** Records an event. Never fails. */
  track(eventName: string, properties?: Properties): void {
    if (!this.#isRecorded(eventName)) return;
    if (this.#state === 'waiting') {
      addWaiting(this.#pendingItems, { eventName, properties });
    } else {
      this.#send(eventName, properties);
    }
  }

  /** Records an event that comes in bursts: one is sent for all occurrences, some time after the last. */
  aggregateTrack(eventName: string, properties: Properties = {}, delay = DEFAULT_DELAY_AGGREGATE): void {
    if (!this.#isRecorded(eventName)) return;
    if (this.#state === 'waiting') {
      const pending = this.#pendingItems.find(item => item.eventName === eventName && item.aggregated);
      if (pending?.aggregated) addWaiting(pending.aggregated, properties);
      else addWaiting(this.#pendingItems, { eventName, aggregated: [properties] });
      return;
    }
    const { timer, aggregated = [] } = this.#aggregateTimeoutEvents.get(eventName) ?? {};
    clearTimeout(timer);
    aggregated.push(properties);
    this.#aggregateTimeoutEvents.set(eventName, {
      timer: setTimeout(() => this.#sendAggregated(eventName), delay),
      aggregated,
    });
  }

  #isRecorded(eventName: string): boolean {
    return this.#state !== 'silent' && this.isTelemetryEnabled() && !this.#rules.shouldDropEvent(eventName);
  }

  #sendAggregated(eventName: string): void {
    const event = this.#aggregateTimeoutEvents.get(eventName);
    if (!event) return;
    clearTimeout(event.timer);
    this.#aggregateTimeoutEvents.delete(eventName);
    this.#send(eventName, { aggregated: event.aggregated }, `Error sending aggregated event: ${eventName}`);
  }

  #send(eventName: string, properties?: Properties, failure = `Error sending event: ${eventName}`): void {
    // Asked again, since the user may have refused while an aggregated event was waiting.
    if (!this.isTelemetryEnabled()) return;
    this.#internalTrack(eventName, properties).catch((error: unknown) => console.error(failure, error));
  }

  /** Hands an event to the analytics service, whatever the user has chosen. */
  async #internalTrack(eventName: string, properties: Properties = {}): Promise<void> {
    const client = await this.#connect();
    if (!client) return;
    if (eventName === 'page') {
      const name = typeof properties.name === 'string' ? properties.name : undefined;
      client.page({ ...(await this.#createEvent()), name });
    } else {
      client.track(await this.#createTrackedEvent(eventName, properties));
    }
  }

  async #createEvent(): Promise<AnalyticsEvent> {
    return {
      anonymousId: await this.#identity.getUserId(),
      context: createEventContext(this.host, this.shell.app),
      integrations: { All: true },
    };
  }

  async #createTrackedEvent(event: string, properties: Properties): Promise<TrackedEvent> {
    const { app } = this.shell;
    const described = Object.entries(properties).map(([name, value]) => [name, withoutErrorDetails(value)]);
    return {
      ...(await this.#createEvent()),
      event,
      properties: { app_name: app.name, app_version: app.getVersion(), ...Object.fromEntries(described) },
    };
  }

  /**
   * Sends what the user has written to the makers, which they may do without agreeing to anything else. Fails, other than
   * everything else here, when it hasn't reached them.
   */
  async sendFeedback(feedback: FeedbackProperties): Promise<void> {
    if (!this.#canSend) {
      throw new Error("This build can't send feedback. Please open an issue on GitHub instead.");
    }
    try {
      if (this.#state !== 'sending') await this.#identify();
      const event = await this.#createTrackedEvent('feedback', { ...feedback });
      await this.analytics.deliver(this.product.telemetry.key, event);
    } catch (error: unknown) {
      console.error('Error sending feedback event:', error);
      throw new Error("Your feedback couldn't be sent. Check the connection to the internet and try again.", {
        cause: error,
      });
    }
  }

  /** Without a sender of its own, an extension's events go where the application's go. */
  createTelemetryLogger(
    extension: ConstructorParameters<typeof TelemetryLogger>[0],
    sender: TelemetrySender = createExtensionSender(extension, this),
    options?: TelemetryLoggerOptions,
  ): TelemetryLogger {
    return new TelemetryLogger(extension, sender, options);
  }

  /** Sends the last events. To be called when the extensions have stopped. */
  async asyncDispose(): Promise<void> {
    for (const eventName of [...this.#aggregateTimeoutEvents.keys()]) this.#sendAggregated(eventName);
    const isSending = this.#state === 'sending' && this.isTelemetryEnabled();
    this.#fallSilent();
    try {
      if (isSending) await this.#internalTrack('shutdown');
    } catch (error: unknown) {
      console.error('Error sending shutdown event:', error);
    }
    try {
      const client = await this.#client;
      await client?.closeAndFlush({ timeout: FLUSH_TIMEOUT });
    } catch (error: unknown) {
      console.error('Error flushing analytics:', error);
    }
    this.#onDidChangeTelemetryEnabled.dispose();
  }
}

/** The newest tell most: all are dated by when they are sent. */
function addWaiting<Item>(items: Item[], item: Item): void {
  items.push(item);
  if (items.length > MAXIMUM_WAITING) items.shift();
}
