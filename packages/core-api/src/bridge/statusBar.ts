import type { StatusBarEntryDescriptor } from '../status-bar-entry.ts';
import { area } from './area.ts';
import { request } from './operation.ts';

export const statusBar = area('status-bar', {
  getStatusBarEntries: request<[], StatusBarEntryDescriptor[]>(),
});
