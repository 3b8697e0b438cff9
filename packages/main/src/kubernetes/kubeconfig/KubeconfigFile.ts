import { dirname } from 'node:path';
import type { KubeconfigUpdateEvent } from '@velkor-desktop/api';
import { EventEmitter } from '@velkor-desktop/core-api/events/EventEmitter';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { Uri } from '@velkor-desktop/core-api/uri';
import { changeFile } from '@velkor-desktop/system/changeFile';
import type { KubeconfigEditor } from '@velkor-desktop/system/kubeconfig/KubeconfigEditor';
import { readFileIfThere } from '@velkor-desktop/system/readFileIfThere';
import type { FileSystemMonitoring } from '../../files/FileSystemMonitoring.ts';
import type { Outcome } from '../../notifications/notifyOfFailures.ts';
import { Kubeconfig } from './Kubeconfig.ts';

/** The file with the user's contexts. Other programs change it too. */
export class KubeconfigFile {
  #path: string;
  #watcher: ReturnType<FileSystemMonitoring['createFileSystemWatcher']> | undefined;
  readonly #onDidChange = new EventEmitter<KubeconfigUpdateEvent['type']>();
  /** It was written, by whomever, or is gone. */
  readonly onDidChange = this.#onDidChange.event;

  readonly #onDidRead = new EventEmitter<Outcome>();
  /** After each attempt. */
  readonly onDidRead = this.#onDidRead.event;

  constructor(
    private readonly fileSystemMonitoring: Pick<FileSystemMonitoring, 'createFileSystemWatcher'>,
    /** Where it is until another one is opened. */
    defaultPath: string,
  ) {
    this.#path = defaultPath;
  }

  get uri(): Uri {
    return Uri.file(this.#path);
  }

  /** Takes another file, which may not exist yet. */
  open(path: string): void {
    this.#watcher?.dispose();
    this.#path = path;
    const watcher = this.fileSystemMonitoring.createFileSystemWatcher(path);
    this.#watcher = watcher;
    watcher.onDidCreate(() => this.#onDidChange.fire('CREATE'));
    watcher.onDidChange(() => this.#onDidChange.fire('UPDATE'));
    watcher.onDidDelete(() => this.#onDidChange.fire('DELETE'));
  }

  /** Nothing when the file says nothing at the moment: it is empty while a program writes it anew, or can't be understood. */
  async load(): Promise<Kubeconfig | undefined> {
    const path = this.#path;
    try {
      const kubeconfig = await readKubeconfig(path);
      this.#onDidRead.fire({});
      return kubeconfig;
    } catch (error: unknown) {
      console.error(`An error happened when loading kubeconfig file at ${path}`, error);
      this.#onDidRead.fire({ failure: error });
      return undefined;
    }
  }

  /** Changes what the file says at the moment, and answers with what it says then. */
  async edit(change: (editor: KubeconfigEditor) => void): Promise<Kubeconfig> {
    const path = this.#path;
    const { KubeconfigEditor: Editor } = await import('@velkor-desktop/system/kubeconfig/KubeconfigEditor');
    let text = '';
    await changeFile(path, (current = '') => {
      const editor = openEditor(() => new Editor(current), path);
      change(editor);
      text = editor.toString();
      return text;
    });
    return parse(text, path);
  }

  dispose(): void {
    this.#watcher?.dispose();
    this.#onDidChange.dispose();
    this.#onDidRead.dispose();
  }
}

function openEditor(open: () => KubeconfigEditor, path: string): KubeconfigEditor {
  try {
    return open();
  } catch (error: unknown) {
    throw new Error(`The kubeconfig at ${path} can't be changed: ${messageOf(error)}`, { cause: error });
  }
}

async function readKubeconfig(path: string): Promise<Kubeconfig | undefined> {
  const text = await readFileIfThere(path);
  if (text === undefined) {
    console.log(`Kubeconfig path ${path} provided does not exist. Skipping.`);
    return Kubeconfig.empty;
  }
  if (text === '') {
    console.log(`Kubeconfig file at ${path} is empty. Skipping.`);
    return undefined;
  }
  return parse(text, path);
}

async function parse(text: string, path: string): Promise<Kubeconfig> {
  const { readKubeconfigYaml } = await import('@velkor-desktop/system/kubeconfig/kubeconfigYaml');
  return Kubeconfig.from(readKubeconfigYaml(text), dirname(path));
}
