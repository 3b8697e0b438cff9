/*
 * Puts together the object an extension gets as its API. Classes and constants come from one
 * record shared by all extensions, while each call to createApi builds the namespaces anew, bound
 * to the extension and to the injected services. The table of namespaces pairs each name with the
 * function that makes it, and the Namespaces type ties that table to the public typing of the API.
 */
import type * as api from '@velkor-desktop/api';
import * as constants from '@velkor-desktop/api/constants';
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { TelemetryTrustedValue } from '@velkor-desktop/core-api/telemetry-trusted-value';
import { Uri } from '@velkor-desktop/core-api/uri';
import { inject, injectable } from 'inversify';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ApiServices } from './ApiServices.ts';
import { createAuthentication } from './createAuthentication.ts';
import { createCli } from './createCli.ts';
import { createCommands } from './createCommands.ts';
import { createConfiguration } from './createConfiguration.ts';
import { createContainerEngine } from './createContainerEngine.ts';
import { createContext } from './createContext.ts';
import { createEnv } from './createEnv.ts';
import { createExtensions } from './createExtensions.ts';
import { createFileSystem } from './createFileSystem.ts';
import { createImageChecker } from './createImageChecker.ts';
import { createKubernetes } from './createKubernetes.ts';
import { createNavigation } from './createNavigation.ts';
import { createNet } from './createNet.ts';
import { createProcess } from './createProcess.ts';
import { createProviders } from './createProviders.ts';
import { createProxy } from './createProxy.ts';
import { createRegistries } from './createRegistries.ts';
import { createTray } from './createTray.ts';
import { createWindow } from './createWindow.ts';

/** What is the same for all extensions. */
const shared = {
  Disposable,
  Uri,
  EventEmitter,
  CancellationTokenSource,
  TelemetryTrustedValue,
  ...constants,
};

type Namespaces = {
  /**
   * Whatever the API's types declare beyond the shared members and the two versions needs a
   * function here that returns exactly that namespace. A new namespace in the API thus fails to
   * compile until the table below has it.
   */
  [Name in Exclude<keyof typeof api, keyof typeof shared | 'version' | 'apiVersion'>]: (
    extension: AnalyzedExtension,
    services: ApiServices,
  ) => (typeof api)[Name];
};

/**
 * `satisfies` checks for missing, surplus and wrongly typed entries.
 */
const namespaces = {
  authentication: createAuthentication,
  cli: createCli,
  commands: createCommands,
  configuration: createConfiguration,
  containerEngine: createContainerEngine,
  context: createContext,
  env: createEnv,
  extensions: createExtensions,
  fs: createFileSystem,
  imageChecker: createImageChecker,
  kubernetes: createKubernetes,
  navigation: createNavigation,
  net: createNet,
  process: createProcess,
  provider: createProviders,
  proxy: createProxy,
  registry: createRegistries,
  tray: createTray,
  window: createWindow,
} satisfies Namespaces;

/** Makes the module `@velkor-desktop/api` for each extension. */
@injectable()
export class ExtensionApiFactory {
  constructor(@inject(ApiServices) private readonly services: ApiServices) {}

  createApi(extension: AnalyzedExtension): object {
    const { shell, apiVersion } = this.services;
    // Namespaces are built at once, not on first use. They go in as whole objects, so getters
    // inside them, such as `all` of cli, stay live.
    return {
      ...shared,
      version: shell.app.getVersion(),
      apiVersion: apiVersion.getApiVersion(),
      ...Object.fromEntries(
        Object.entries(namespaces).map(([name, create]) => [name, create(extension, this.services)]),
      ),
    };
  }
}
