import type { ProxyState } from '../index.ts';
import type { ProxySettings } from '../proxy-settings.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const proxy = area('proxy', {
  getProxySettings: request<[], ProxySettings | undefined>('getSettings'),
  updateProxySettings: request<[settings: ProxySettings], void>('updateSettings'),
  getProxyState: request<[], ProxyState>('getState'),
  setProxyState: request<[state: ProxyState], void>('setState'),
});
