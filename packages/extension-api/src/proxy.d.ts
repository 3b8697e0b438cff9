import type { Event } from '@velkor-desktop/core-api/events/EventEmitter';
import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';

export type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';

/** The proxy for outgoing requests. */
export interface ProxyNamespace {
  isEnabled(): boolean;
  getProxySettings(): ProxySettings | undefined;
  setProxy(settings: ProxySettings | undefined): Promise<void>;
  readonly onDidUpdateProxy: Event<ProxySettings>;
  /** With whether a proxy is used now. */
  readonly onDidStateChange: Event<boolean>;
}
