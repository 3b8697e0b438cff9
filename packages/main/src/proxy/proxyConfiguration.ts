import { PROXY_CONFIG_KEYS, ProxyState } from '@velkor-desktop/core-api';
import type { IConfigurationNode } from '@velkor-desktop/core-api/configuration';

/** Hidden, since the proxy has a page of its own. */
export const proxyConfiguration: IConfigurationNode = {
  id: 'proxy',
  title: 'Proxy',
  type: 'object',
  properties: {
    [PROXY_CONFIG_KEYS.HTTP]: {
      description: 'Proxy (HTTP)',
      type: 'string',
      default: '',
      hidden: true,
    },
    [PROXY_CONFIG_KEYS.HTTPS]: {
      description: 'Proxy (HTTPS)',
      type: 'string',
      default: '',
      hidden: true,
    },
    [PROXY_CONFIG_KEYS.NO_PROXY]: {
      description: 'Pattern for not using a proxy',
      type: 'string',
      default: '',
      hidden: true,
    },
    [PROXY_CONFIG_KEYS.ENABLED]: {
      description: 'Configure proxy',
      // Older settings files have a boolean.
      type: ['number', 'boolean'],
      default: ProxyState.PROXY_SYSTEM,
      minimum: ProxyState.PROXY_SYSTEM,
      maximum: ProxyState.PROXY_DISABLED,
      placeholder: 'System(0)/Manual(1)/Disabled(2)',
      hidden: true,
    },
  },
};
