import type { ApplicationEvents } from './applicationEvents.ts';
import type { CliToolEvents } from './cliToolEvents.ts';
import type { ColorEvents } from './colorEvents.ts';
import type { CommandEvents } from './commandEvents.ts';
import type { ConfigurationEvents } from './configurationEvents.ts';
import type { ContainerEngineEvents } from './containerEngineEvents.ts';
import type { DialogEvents } from './dialogEvents.ts';
import type { ExtensionEvents } from './extensionEvents.ts';
import type { ImageEvents } from './imageEvents.ts';
import type { KubernetesEvents } from './kubernetesEvents.ts';
import type { NavigationEvents } from './navigationEvents.ts';
import type { ProviderEvents } from './providerEvents.ts';
import type { StatusBarEvents } from './statusBarEvents.ts';
import type { TaskEvents } from './taskEvents.ts';
import type { WebviewEvents } from './webviewEvents.ts';

/** The events that the main process sends to the page, by name, each with its data. Every area adds its own. */
export interface PageEvents
  extends ApplicationEvents,
    CliToolEvents,
    ColorEvents,
    CommandEvents,
    ConfigurationEvents,
    ContainerEngineEvents,
    DialogEvents,
    ExtensionEvents,
    ImageEvents,
    KubernetesEvents,
    NavigationEvents,
    ProviderEvents,
    StatusBarEvents,
    TaskEvents,
    WebviewEvents {}
