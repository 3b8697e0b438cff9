/*
 * Declares the requests that list tools and choose versions, and the streams that update, install
 * and uninstall them. A stream's key and callback go into its listener and aren't sent; the
 * request ends with the logger id instead.
 */
import type { CliToolInfo } from '../cli-tool-info.ts';
import { area } from './area.ts';
import { request, stream } from './operation.ts';
import {
  connectionTask,
  type OperationKey,
  type OperationLogCallback,
  operationLog,
} from './operationLog.ts';

/**
 * Installing and uninstalling share this, so the data of both comes on the install channel. An
 * entry in `replies` takes precedence over the channel that `area` would derive.
 */
const installing = {
  ...connectionTask,
  replies: { onData: 'provider-registry:installCliTool-onData' },
};

export const cliTools = area('cli-tool-registry', {
  getCliToolInfos: request<[], CliToolInfo[]>(),
  /** Lets the user choose. */
  selectCliToolVersionToUpdate: request<[toolId: string], string>(),
  /** Lets the user choose unless the latest version will do. */
  selectCliToolVersionToInstall: request<
    [toolId: string, latest?: boolean],
    string,
    [toolId: string, latest: boolean]
  >({ wire: (toolId, latest = true) => [toolId, latest] }),

  updateCliTool: stream<void>()(
    (toolId: string, key: OperationKey, version: string, callback: OperationLogCallback) => ({
      listener: operationLog(key, callback),
      request: loggerId => [toolId, version, loggerId],
    }),
    { ...connectionTask, replies: { onData: 'provider-registry:updateCliTool-onData' } },
  ),
  installCliTool: stream<void>()(
    (toolId: string, version: string | undefined, key: OperationKey, callback: OperationLogCallback) => ({
      listener: operationLog(key, callback),
      // An undefined version still takes its place, so the logger id stays third.
      request: loggerId => [toolId, version, loggerId],
    }),
    installing,
  ),
  uninstallCliTool: stream<void>()(
    (toolId: string, key: OperationKey, callback: OperationLogCallback) => ({
      listener: operationLog(key, callback),
      request: loggerId => [toolId, loggerId],
    }),
    installing,
  ),
});
