/*
 * Gathers providers, their container connections and the items of extensions into the content of
 * the tray menu, and carries out what is clicked there. Any registration, removal or provider
 * change asks for an update; requests are bundled into one `setImmediate`, which then reads the
 * current state and hands a complete menu to `TrayMenu`. Nothing is patched in place, so the two
 * collections of items and the provider registry are all that a redraw depends on. Clicks run a
 * command or start and stop an engine, and deal with failures here, because nobody awaits them.
 */
import type { MenuItem } from '@velkor-desktop/api';
import { Disposable } from '@velkor-desktop/core-api/events/Disposable';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import type { ProviderContainerConnectionInfo } from '@velkor-desktop/core-api/provider-connection-info';
import type { ProviderInfo, ProviderStatus } from '@velkor-desktop/core-api/provider-info';
import type { MenuItemTemplate } from '@velkor-desktop/shell/Menus';
import type { Shell } from '@velkor-desktop/shell/Shell';
import { inject, injectable } from 'inversify';
import { CommandRegistry } from '../commands/CommandRegistry.ts';
import { ShellType } from '../host/ShellType.ts';
import { UsageTracker } from '../host/UsageTracker.ts';
import { ProviderRegistry } from '../providers/ProviderRegistry.ts';
import type { TrayStatus } from './AnimatedTray.ts';
import { statusImages } from './statusImages.ts';
import { TrayMenu } from './TrayMenu.ts';

type Action = 'Start' | 'Stop';

const images: Partial<Record<ProviderStatus, string>> = {
  started: statusImages.started,
  configured: statusImages.stopped,
  stopped: statusImages.stopped,
  starting: statusImages.changing,
  stopping: statusImages.changing,
};

/** Lists in the tray's menu the engines, to start and stop them, and what extensions add. */
@injectable()
export class TrayMenuRegistry {
  /**
   * Keyed by the id of the item: a second registration replaces the first and keeps its position
   * in the menu.
   */
  readonly #items = new Map<string, MenuItem>();
  /**
   * Holds one object per registration, so the same item added twice makes two entries, and
   * disposing of one leaves the other.
   */
  readonly #providerItems = new Set<{ providerId: string; item: MenuItem }>();
  #pendingUpdate: NodeJS.Immediate | undefined;

  constructor(
    @inject(TrayMenu) private readonly trayMenu: TrayMenu,
    @inject(CommandRegistry) private readonly commandRegistry: Pick<CommandRegistry, 'executeCommand'>,
    @inject(ProviderRegistry) private readonly providerRegistry: ProviderRegistry,
    @inject(UsageTracker) private readonly telemetry: UsageTracker,
    @inject(ShellType) private readonly shell: Pick<Shell, 'dialogs' | 'images'>,
  ) {
    if (!trayMenu.hasIcon) return;
    providerRegistry.onDidChange(() => this.#update());
  }

  registerMenuItem(item: MenuItem): Disposable {
    this.#items.set(item.id, item);
    this.#update();
    return Disposable.create(() => {
      // Another one may have taken its place.
      if (this.#items.get(item.id) === item) this.#items.delete(item.id);
      this.#update();
    });
  }

  registerProviderMenuItem(providerId: string, item: MenuItem): Disposable {
    // Fails when there is no such provider.
    this.providerRegistry.getMatchingProviderInternalId(providerId);
    const registration = { providerId, item };
    this.#providerItems.add(registration);
    this.#update();
    return Disposable.create(() => {
      this.#providerItems.delete(registration);
      this.#update();
    });
  }

  /** Extensions add many items at once. */
  #update(): void {
    if (!this.trayMenu.hasIcon) return;
    // While an update is pending, `??=` does not schedule another. Ten items registered in a row
    // thus lead to one redraw, which sees all ten.
    this.#pendingUpdate ??= setImmediate(() => {
      // Cleared before the redraw, so that a change made during it, or an error thrown by it, does
      // not keep later updates from being scheduled.
      this.#pendingUpdate = undefined;
      this.#show();
    });
  }

  #show(): void {
    // Ids are compared as numbers, since as text `10` would come before `9`.
    const providers = this.providerRegistry
      .getProviderInfos()
      .sort((a, b) => Number(a.internalId) - Number(b.internalId));
    const shown = providers.filter(
      ({ id, lifecycleMethods }) => lifecycleMethods || this.#itemsOf(id).length > 0,
    );
    // Those of a provider that starts and stops as a whole go along with it.
    const connections = providers
      .filter(({ lifecycleMethods }) => !lifecycleMethods)
      .flatMap(provider => provider.containerConnections.map(connection => ({ provider, connection })));
    // The status counts just what the menu lists. A provider with neither lifecycle nor items is
    // left out, though its connections count.
    this.trayMenu.updateMenu({
      engines: [
        ...shown.map(provider => this.#buildProvider(provider)),
        ...connections.map(({ provider, connection }) => this.#buildConnection(provider, connection)),
      ],
      items: [...this.#items.values()].map(item => this.#buildItem(item)),
      status: summarize([...shown, ...connections.map(({ connection }) => connection)]),
    });
  }

  #itemsOf(providerId: string): MenuItem[] {
    return [...this.#providerItems].filter(added => added.providerId === providerId).map(({ item }) => item);
  }

  #buildProvider(provider: ProviderInfo): MenuItemTemplate {
    const { id, name, status, lifecycleMethods } = provider;
    // While the engine is starting or stopping both conditions are false, so neither entry can be
    // clicked.
    const startAndStop = buildStartAndStop(
      status === 'stopped' || status === 'configured',
      status === 'started',
      action => this.#changeProvider(action, provider),
    );
    return {
      label: escapeLabel(name),
      icon: this.#getImage(status),
      submenu: [
        ...(lifecycleMethods ? startAndStop : []),
        { type: 'separator' },
        ...this.#itemsOf(id).map(item => this.#buildItem(item)),
      ],
    };
  }

  /**
   * Without lifecycle methods the entry has no submenu and merely shows name and state.
   */
  #buildConnection(provider: ProviderInfo, connection: ProviderContainerConnectionInfo): MenuItemTemplate {
    const { name, status, lifecycleMethods } = connection;
    return {
      label: escapeLabel(name),
      icon: this.#getImage(status),
      ...(lifecycleMethods && {
        submenu: buildStartAndStop(status === 'stopped', status === 'started', action =>
          this.#changeConnection(action, provider, connection),
        ),
      }),
    };
  }

  #buildItem(item: MenuItem): MenuItemTemplate {
    // The spread comes first, so that the escaped label, the click and the rebuilt submenu replace
    // the item's own values. Submenus are built by the same method, to any depth.
    return {
      ...item,
      label: item.label && escapeLabel(item.label),
      // Passes the item itself and not the template, so the command gets `R&D` instead of the
      // escaped `R&&D`.
      click: () => this.#runCommand(item),
      submenu: item.submenu?.map(child => this.#buildItem(child)),
    };
  }

  /**
   * A status without an entry in the table gets the image for unknown.
   */
  #getImage(status: ProviderStatus) {
    return this.shell.images.createFromDataURL(images[status] ?? statusImages.unknown);
  }

  async #runCommand({ id, label }: MenuItem): Promise<void> {
    try {
      await this.commandRegistry.executeCommand(id, label);
    } catch (error: unknown) {
      console.error(`Error while running the command ${id} from the tray`, error);
    }
  }

  /**
   * A failure ends up in the console, whereas that of a connection is shown in a dialog.
   */
  async #changeProvider(action: Action, { internalId, name }: ProviderInfo): Promise<void> {
    this.telemetry.track('tray:menu-provider-click', { action, name });
    const { lifecycles } = this.providerRegistry;
    try {
      if (action === 'Start') await lifecycles.startProviderLifecycle(internalId);
      else await lifecycles.stopProviderLifecycle(internalId);
    } catch (error: unknown) {
      console.error(describeFailure(action, name), messageOf(error));
    }
  }

  async #changeConnection(
    action: Action,
    { internalId }: ProviderInfo,
    connection: ProviderContainerConnectionInfo,
  ): Promise<void> {
    const { name } = connection;
    this.telemetry.track('tray:menu-provider-container-connection-click', { action, name });
    const { connectionOperations: operations } = this.providerRegistry;
    try {
      // Stands inside the `try`, so that a failing lookup of the context is reported to the user
      // like a failing start.
      const { log } = this.providerRegistry.getMatchingConnectionLifecycleContext(internalId, connection);
      if (action === 'Start') await operations.startProviderConnection(internalId, connection, log);
      else await operations.stopProviderConnection(internalId, connection, log);
    } catch (error: unknown) {
      this.shell.dialogs.showErrorBox(describeFailure(action, name), messageOf(error));
    }
  }
}

/** A menu takes a single ampersand for the mark of a key. */
function escapeLabel(label: string): string {
  return label.replaceAll('&', '&&');
}

function buildStartAndStop(
  canStart: boolean,
  canStop: boolean,
  run: (action: Action) => void,
): MenuItemTemplate[] {
  return [
    { label: 'Start', enabled: canStart, click: () => run('Start') },
    { label: 'Stop', enabled: canStop, click: () => run('Stop') },
  ];
}

function describeFailure(action: Action, name: string): string {
  return `Error while ${action === 'Start' ? 'starting' : 'stopping'} ${name}`;
}

/**
 * Change outweighs everything else: `started` with `stopping` gives `updating`, `started` with
 * `stopped` gives `ready`, and an empty list gives `initialized`.
 */
function summarize(engines: readonly { status: ProviderStatus }[]): TrayStatus {
  if (engines.some(({ status }) => status === 'starting' || status === 'stopping')) return 'updating';
  return engines.some(({ status }) => status === 'started') ? 'ready' : 'initialized';
}
