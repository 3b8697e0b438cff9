/**
 * What extensions program against. The `main` file of an extension is a CommonJS module that exports `activate` and, if there
 * is something to end, `deactivate`. The application hands it this module: each extension has its own, which knows whose it
 * is.
 *
 * What a registration returns is disposed when the extension stops, unless its comment says otherwise; subscriptions to
 * events are not: put them into the context's `subscriptions`.
 */

import type { AuthenticationNamespace } from './authentication.d.ts';
import type { CliNamespace } from './cli.d.ts';
import type { CommandsNamespace } from './commands.d.ts';
import type { ConfigurationNamespace } from './configuration.d.ts';
import type { ContainerEngineNamespace } from './container-engine.d.ts';
import type { ContextNamespace } from './context.d.ts';
import type { EnvNamespace } from './env.d.ts';
import type { ExtensionsNamespace } from './extensions.d.ts';
import type { FileSystemNamespace } from './fs.d.ts';
import type { ImageCheckerNamespace } from './image-checker.d.ts';
import type { KubernetesNamespace } from './kubernetes.d.ts';
import type { NavigationNamespace } from './navigation.d.ts';
import type { NetNamespace } from './net.d.ts';
import type { ProcessNamespace } from './process.d.ts';
import type { ProviderNamespace } from './provider.d.ts';
import type { ProxyNamespace } from './proxy.d.ts';
import type { RegistryNamespace } from './registry.d.ts';
import type { TrayNamespace } from './tray.d.ts';
import type { WindowNamespace } from './window.d.ts';

export { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
export { Disposable } from '@velkor-desktop/core-api/events/Disposable';
export { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
export type { IconSource } from '@velkor-desktop/core-api/icon-source';
export { TelemetryTrustedValue } from '@velkor-desktop/core-api/telemetry-trusted-value';
export { Uri } from '@velkor-desktop/core-api/uri';
export type * from './authentication.d.ts';
export type * from './cli.d.ts';
export type * from './commands.d.ts';
export type * from './configuration.d.ts';
export type * from './connection.d.ts';
export * from './constants.ts';
export type * from './container-engine.d.ts';
export type * from './context.d.ts';
export type * from './env.d.ts';
export type * from './events.d.ts';
export type * from './extensions.d.ts';
export type * from './fs.d.ts';
export type * from './image-checker.d.ts';
export type * from './image-files.d.ts';
export type * from './kubernetes.d.ts';
export type * from './logger.d.ts';
export type * from './navigation.d.ts';
export type * from './net.d.ts';
export type * from './process.d.ts';
export type * from './provider.d.ts';
export type * from './proxy.d.ts';
export type * from './registry.d.ts';
export type * from './telemetry.d.ts';
export type * from './tray.d.ts';
export type * from './webview.d.ts';
export type * from './window.d.ts';

/** The application's version. */
export const version: string;
/** The version of this module, which an extension's manifest may name in `engines`. */
export const apiVersion: string;

export const authentication: AuthenticationNamespace;
export const cli: CliNamespace;
export const commands: CommandsNamespace;
export const configuration: ConfigurationNamespace;
export const containerEngine: ContainerEngineNamespace;
export const context: ContextNamespace;
export const env: EnvNamespace;
export const extensions: ExtensionsNamespace;
export const fs: FileSystemNamespace;
export const imageChecker: ImageCheckerNamespace;
export const kubernetes: KubernetesNamespace;
export const navigation: NavigationNamespace;
export const net: NetNamespace;
export const process: ProcessNamespace;
export const provider: ProviderNamespace;
export const proxy: ProxyNamespace;
export const registry: RegistryNamespace;
export const tray: TrayNamespace;
export const window: WindowNamespace;
