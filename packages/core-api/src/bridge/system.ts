import { area } from './area.ts';
import { request } from './operation.ts';

export const system = area('os', {
  /** As Node.js names it, as is the architecture: `darwin`, `linux`, `win32`. */
  getOsPlatform: request<[], string>('getPlatform'),
  getOsArch: request<[], string>('getArch'),
  getOsHostname: request<[], string>('getHostname'),
  /** Bytes, on the disk of the user's home folder. */
  getOsFreeDiskSize: request<[], number>('getHostFreeDiskSize'),
  /** Bytes. */
  getOsMemory: request<[], number>('getHostMemory'),
  /** The number of logical processors. */
  getOsCpu: request<[], number>('getHostCpu'),

  /** The first free port from the given one on. */
  getFreePort: request<[startPort?: number | string], number>('system:get-free-port'),
  /** So many free ports in a row, at or after the given one: the first, a hyphen and the last. */
  getFreePortRange: request<[count: number, startPort?: number], string>('system:get-free-port-range'),
  /** Rejects with the reason when the port can't be used. */
  isFreePort: request<[port: number | string], true>('system:is-port-free'),

  pathRelative: request<[from: string, to: string], string>('path:relative'),
  clipboardWriteText: request<[text: string], void>('clipboard:writeText'),
  /** Asks the user first where the address isn't known to be safe. */
  openExternal: request<[url: string], void>('shell:openExternal'),
});
