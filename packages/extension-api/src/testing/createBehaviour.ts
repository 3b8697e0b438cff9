/*
 * Builds the default answers of the API, one object per namespace, around the lists and maps of a
 * `FakeApi`. A call by the extension leaves its trace there, where a test can read it, and fires
 * the matching event through `fake.fire`. Registrations come from `listItem` and `mapEntry`, and
 * those passed through `owned` are also put among the extension's subscriptions. Proxy settings,
 * kubeconfig and clipboard have no place on the fake: they live in variables of this call, so
 * another call starts with fresh ones.
 */
import type {
  DisposableLike,
  Extension,
  ProxySettings,
  StatusBarAlignment,
  StatusBarItem,
} from '@velkor-desktop/api';
import { CancellationTokenSource } from '@velkor-desktop/core-api/events/CancellationTokenSource';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { Uri } from '@velkor-desktop/core-api/uri';
import type { Behaviour, Namespaces } from './ApiMembers.ts';
import type { FakeApi, FakeApiOptions } from './FakeApi.ts';
import { FakeCliTool } from './FakeCliTool.ts';
import type { FakeConfiguration } from './FakeConfiguration.ts';
import { FakeFileSystemWatcher } from './FakeFileSystemWatcher.ts';
import { FakeProvider } from './FakeProvider.ts';
import { FakeStatusBarItem } from './FakeStatusBarItem.ts';
import { listItem, mapEntry } from './registrations.ts';

/** What the application does that an extension would notice. The rest is for tests to answer. */
export function createBehaviour(
  fake: FakeApi,
  platform: NonNullable<FakeApiOptions['platform']>,
  configuration: FakeConfiguration,
): { [Name in keyof Namespaces]: Behaviour<Name> } {
  const { extensionId } = fake;
  const extensionInfo = { id: extensionId, label: extensionId };
  let proxySettings: ProxySettings | undefined;
  let kubeconfig = Uri.file('/home/user/.kube/config');
  let clipboardText = '';

  /** Ends with the extension. */
  const owned = <Registration extends DisposableLike>(registration: Registration): Registration => {
    // The same object is returned as well, so the extension can dispose it earlier. It stays among
    // the subscriptions even then.
    fake.context.subscriptions.push(registration);
    return registration;
  };
  function getExtension<Exports>(id: string): Extension<Exports> | undefined;
  function getExtension(id: string): Extension | undefined {
    return fake.extensions.find(extension => extension.id === id);
  }
  function createStatusBarItem(alignment?: StatusBarAlignment, priority?: number): StatusBarItem;
  function createStatusBarItem(priority: number): StatusBarItem;
  // A number in first place is the priority: `createStatusBarItem(5)` gives `'LEFT'` and 5, and a
  // call without arguments gives `'LEFT'` and 0.
  function createStatusBarItem(first: StatusBarAlignment | number = 'LEFT', second = 0): StatusBarItem {
    const [alignment, priority] = typeof first === 'number' ? (['LEFT', first] as const) : [first, second];
    // The callback names `registration` before its declaration. That works because it runs on
    // disposal, when the next line has long set it; disposing within the constructor would throw.
    // Providers and CLI tools below are tied to their lists in the same way.
    const item = new FakeStatusBarItem(alignment, priority, () => registration.dispose());
    const registration = listItem(fake.statusBarItems, item);
    return owned(item);
  }
  const showMessage = async (): Promise<undefined> => undefined;

  return {
    commands: {
      registerCommand: (id, callback, receiver) => {
        // An id is free again once its registration is disposed, as that deletes the map's entry.
        if (fake.commands.has(id)) throw new Error(`command '${id}' already exists`);
        // Binding here keeps the receiver with the callback, so `executeCommand` can pass
        // `undefined` as `this` without losing it.
        return owned(mapEntry(fake.commands, id, callback.bind(receiver)));
      },
      executeCommand: async (id, ...args) => {
        const command = fake.commands.get(id);
        // The function is async, so the caller gets a rejected promise and not an exception.
        if (!command) throw new Error(`Unknown command: ${id}`);
        return Reflect.apply(command, undefined, args);
      },
    },
    context: {
      setValue: (key, value, scope) => {
        // A scoped value gets a longer key: extension `acme.tool`, scope `view` and key `open`
        // make `acme.tool.view.open`. Without a scope the key is used as it is, and extensions
        // would share it.
        fake.contextValues.set(scope ? `${extensionId}.${scope}.${key}` : key, value);
      },
    },
    configuration,

    provider: {
      createProvider: options => {
        const provider: FakeProvider = new FakeProvider(options, {
          onRegister: connection =>
            fake.fire('provider.onDidRegisterContainerConnection', { providerId: options.id, connection }),
          onUnregister: () =>
            fake.fire('provider.onDidUnregisterContainerConnection', { providerId: options.id }),
          onDispose: () => registration.dispose(),
        });
        const registration = listItem(fake.providers, provider);
        return owned(provider);
      },
      // Computed from the providers at each call. One with two connections and one with none give
      // two entries, both with the first one's id.
      getContainerConnections: () =>
        fake.providers.flatMap(({ id, containerConnections }) =>
          containerConnections.map(connection => ({ providerId: id, connection })),
        ),
    },
    registry: {
      // Not passed through `owned`: the registry stays until the extension disposes the result or
      // calls `unregisterRegistry`.
      registerRegistry: registry => {
        const registration = listItem(fake.registries, registry);
        // Listeners get a frozen copy, so they can't alter the listed registry through it. The
        // copy is shallow: nested objects are still shared.
        fake.fire('registry.onDidRegisterRegistry', Object.freeze({ ...registry }));
        return Disposable.create(() => {
          registration.dispose();
          fake.fire('registry.onDidUnregisterRegistry', Object.freeze({ ...registry }));
        });
      },
      unregisterRegistry: ({ serverUrl, source }) => {
        // Goes over a copy, because `splice` moves later items forward. With two matching
        // registries side by side, removing index 0 would put the second there while the loop went
        // on to index 1, and it would be missed.
        for (const registry of [...fake.registries]) {
          // Both the address and the source have to match, so the same server registered from
          // another source stays.
          if (registry.serverUrl !== serverUrl || registry.source !== source) continue;
          fake.registries.splice(fake.registries.indexOf(registry), 1);
          fake.fire('registry.onDidUnregisterRegistry', Object.freeze({ ...registry }));
        }
      },
      suggestRegistry: registry => listItem(fake.suggestedRegistries, registry),
      registerRegistryProvider: provider => owned(listItem(fake.registryProviders, provider)),
    },
    cli: {
      createCliTool: options => {
        const tool: FakeCliTool = new FakeCliTool(extensionInfo, options, () => registration.dispose());
        const registration = listItem(fake.cliTools, tool);
        return owned(tool);
      },
      getCliTool: id => fake.cliTools.find(tool => tool.id === id),
      // Hands out the fake's own array, so whoever keeps it sees tools come and go.
      get all() {
        return fake.cliTools;
      },
    },
    authentication: {
      getSession: async () => undefined,
      registerAuthenticationProvider: (id, _label, provider) =>
        owned(mapEntry(fake.authenticationProviders, id, provider)),
    },
    extensions: {
      getExtension,
      get all() {
        return fake.extensions;
      },
    },

    window: {
      showInformationMessage: showMessage,
      showWarningMessage: showMessage,
      showErrorMessage: showMessage,
      showDangerMessage: showMessage,
      // Runs the task at once and records its steps in `fake.progress`. Being async, it turns an
      // exception of the task into a rejection. The token's source isn't kept, so nothing here can
      // cancel it.
      withProgress: async (_options, task) =>
        task({ report: step => fake.progress.push(step) }, new CancellationTokenSource().token),
      showNotification: options => owned(listItem(fake.notifications, options)),
      createStatusBarItem,
    },
    tray: {
      registerMenuItem: item => owned(listItem(fake.trayItems, item)),
      // The provider's id is dropped: these items share one list with the general ones.
      registerProviderMenuItem: (_providerId, item) => owned(listItem(fake.trayItems, item)),
    },
    navigation: {
      // Records nothing, but the extension still gets something that it can dispose.
      register: () => owned(Disposable.create(() => {})),
      pushHistoryEntry: () => {},
    },

    env: {
      appName: 'Velkor Desktop',
      urlProtocol: 'velkor-desktop',
      isLinux: platform === 'linux',
      isMac: platform === 'darwin',
      isWindows: platform === 'win32',
      isTelemetryEnabled: true,
      clipboard: {
        readText: async () => clipboardText,
        writeText: async text => {
          clipboardText = text;
        },
      },
      openExternal: async () => true,
      createTelemetryLogger: () =>
        owned({
          isUsageEnabled: true,
          isErrorsEnabled: true,
          onDidChangeEnableStates: new EventEmitter<never>().event,
          // Usage and errors go into the same list, and the entry doesn't tell which of the two it
          // was.
          logUsage: (event, data) => fake.telemetry.push({ event, data }),
          logError: (event, data) => fake.telemetry.push({ event, data }),
          dispose: () => {},
        }),
    },
    proxy: {
      // False until settings with an HTTP or HTTPS proxy have been set.
      isEnabled: () => Boolean(proxySettings?.httpProxy ?? proxySettings?.httpsProxy),
      getProxySettings: () => proxySettings,
      setProxy: async settings => {
        proxySettings = settings;
        // The settings are stored before the event, so a listener finds them through
        // `getProxySettings`. Clearing them with `undefined` fires nothing, as there are no
        // settings to send along.
        if (settings) fake.fire('proxy.onDidUpdateProxy', settings);
      },
    },
    fs: {
      createFileSystemWatcher: path => {
        const watcher = new FakeFileSystemWatcher(path);
        // Pushed without `listItem`, so a disposed watcher can still be found by the test.
        fake.watchers.push(watcher);
        return owned(watcher);
      },
    },
    kubernetes: {
      getKubeconfig: () => kubeconfig,
      setKubeconfig: async location => {
        // Stored first, so that a listener which calls `getKubeconfig` gets the new location.
        kubeconfig = location;
        fake.fire('kubernetes.onDidUpdateKubeconfig', { type: 'UPDATE', location });
      },
      registerKubernetesGenerator: generator => listItem(fake.kubernetesGenerators, generator),
    },
    containerEngine: {},
    imageChecker: {},
    net: {},
    process: {},
  };
}
