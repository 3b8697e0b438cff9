import { type Disposable, type QuickPickItem, type StatusBarItem, tray, window } from '@velkor-desktop/api';
import { changeFile } from '@velkor-desktop/system/changeFile';
import { KubeconfigEditor } from '@velkor-desktop/system/kubeconfig/KubeconfigEditor';
import { readKubeconfigYaml } from '@velkor-desktop/system/kubeconfig/kubeconfigYaml';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import { unlessNoItem } from '@velkor-desktop/system/unlessNoItem';

/** What this extension reads of a kubeconfig. */
interface KubeConfig {
  'current-context'?: string;
  contexts?: { name: string }[] | null;
}

/** As the manifest names it. */
const ICON = `\${kube-icon}`;

/** So many characters of a name have room in the status bar. */
const LONGEST_TEXT = 20;

/** Shows the contexts of a kubeconfig in the tray and the current one in the status bar, and switches between them. */
export class KubeContexts {
  #file: string | undefined;
  #quickPicks: QuickPickItem[] = [];
  #statusBarItem: StatusBarItem | undefined;
  #trayItem: Disposable | undefined;
  #refreshes = 0;
  #lastSwitch: Promise<void> = Promise.resolve();

  /** Shows what the file says now. Nothing changes when it can't be read. */
  async updateContext(file: string): Promise<void> {
    this.#file = file;
    const refresh = ++this.#refreshes;
    const text = await readFileIfThere(file);
    // It is gone, or a newer one has been asked for in the meantime.
    if (text === undefined || refresh !== this.#refreshes) return;
    const config = readKubeconfigYaml<KubeConfig>(text);
    const current = config?.['current-context'];
    const names = (config?.contexts ?? []).map(({ name }) => name);
    this.#showInTray(names, current);
    this.#showInStatusBar(names, current);
    this.#quickPicks = names.map(name => ({
      label: name,
      description: name === current ? 'Current Context' : undefined,
      picked: name === current,
    }));
  }

  /** The file is no more. */
  deleteContext(): void {
    this.#refreshes++;
    this.#file = undefined;
    this.#trayItem?.dispose();
    this.#statusBarItem?.hide();
  }

  /** Makes the context the current one; without a name, the user chooses. */
  async setContext(name?: unknown): Promise<void> {
    if (typeof name !== 'string' || !name) {
      await this.pickContext();
      return;
    }
    const file = this.#file;
    if (!file) {
      await window.showErrorMessage('No kubeconfig file found');
      return;
    }
    const change = this.#lastSwitch.then(() =>
      changeFile(file, (text = '') => {
        const editor = new KubeconfigEditor(text);
        editor.setCurrentContext(name);
        return editor.toString();
      }),
    );
    this.#lastSwitch = change.catch(() => {});
    await change;
  }

  async pickContext(): Promise<void> {
    const chosen = await unlessNoItem(
      window.showQuickPick(this.#quickPicks, { placeHolder: 'Select a Kubernetes context' }),
    );
    if (chosen) await this.setContext(chosen.label);
  }

  dispose(): void {
    this.#refreshes++;
    this.#trayItem?.dispose();
    this.#statusBarItem?.dispose();
  }

  #showInTray(names: string[], current: string | undefined): void {
    this.#trayItem?.dispose();
    this.#trayItem = undefined;
    if (!names.length) return;
    // The tray runs the command that an entry is named after, with its label.
    const id = 'kubecontext.switch';
    this.#trayItem = tray.registerMenuItem({
      id,
      label: 'Kubernetes',
      submenu: [
        { id, label: 'Context', enabled: false },
        ...names.map(label => ({ id, label, type: 'checkbox' as const, checked: label === current })),
      ],
    });
  }

  #showInStatusBar(names: string[], current: string | undefined): void {
    const item = this.#statusBarItem ?? window.createStatusBarItem();
    this.#statusBarItem = item;
    item.command = 'kubecontext.quickpick';
    item.tooltip = 'Current Kubernetes context';
    item.iconClass = ICON;
    const text = current || 'No context';
    // Nobody shall take one cluster for another: the long names that clouds give begin alike.
    const isAmbiguous = names.some(name => name !== text && shorten(name) === shorten(text));
    item.text = isAmbiguous ? text : shorten(text);
    // Each time: it was withdrawn when the file was gone.
    item.show();
  }
}

function shorten(text: string): string {
  return text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT)}...` : text;
}
