import type { ProxySettings } from '@velkor-desktop/core-api/proxy-settings';

/** The proxies that the user entered last, for when the application uses others: gone once the page is reloaded. */
export const proxyManualValuesCache: { settings?: Required<ProxySettings> } = {};
