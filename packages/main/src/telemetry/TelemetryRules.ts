import type { Host } from '../host/Host.ts';

const DAY = 86_400_000;

/** Holds back events of which there would be too many. */
interface TelemetryRule {
  /** A regular expression that is looked for in the events' names. */
  event: string;
  /** Each event at most once a day. */
  frequency?: 'dailyPerInstance';
  disabled?: boolean;
  /** The share of the events that is kept, when it is below 1. */
  ratio?: number;
}

const BUILT_IN_RULES: readonly TelemetryRule[] = [
  { event: 'list.*', frequency: 'dailyPerInstance' },
  { event: 'container-events-failure', frequency: 'dailyPerInstance' },
  { event: 'checkIfSocketDisguisedFailed', frequency: 'dailyPerInstance' },
  { event: 'shellInContainer.error', frequency: 'dailyPerInstance' },
  { event: 'containerStats', frequency: 'dailyPerInstance' },
  { event: 'registerKubernetesProviderConnection', frequency: 'dailyPerInstance' },
];

/** Decides which events are recorded at all. */
export class TelemetryRules {
  readonly #host: Pick<Host, 'now'>;
  readonly #rules: readonly (TelemetryRule & { pattern: RegExp })[];
  /** When an event last passed, by its name. */
  readonly #lastTimeEvents = new Map<string, number>();

  constructor(host: Pick<Host, 'now'>, rules = BUILT_IN_RULES) {
    this.#host = host;
    this.#rules = rules.map(rule => ({ ...rule, pattern: new RegExp(rule.event) }));
  }

  /** Asked once for each event, since an event that passes counts as sent. */
  shouldDropEvent(eventName: string): boolean {
    if (!eventName) return true;
    const rules = this.#rules.filter(({ pattern }) => pattern.test(eventName));
    if (rules.some(({ disabled, ratio }) => disabled || (ratio && Math.random() > ratio))) return true;
    return rules.some(({ frequency }) => frequency === 'dailyPerInstance') && this.#wasSentToday(eventName);
  }

  #wasSentToday(eventName: string): boolean {
    const now = this.#host.now().getTime();
    const last = this.#lastTimeEvents.get(eventName);
    if (last !== undefined && now - last <= DAY) return true;
    this.#lastTimeEvents.set(eventName, now);
    return false;
  }
}
