import type { Dialogs } from '../Dialogs.ts';

/** Dialogs whose answers a test sets beforehand; at first each is cancelled. */
export class FakeDialogs implements Dialogs {
  openAnswer = { canceled: true, filePaths: [] as string[] };
  saveAnswer = { canceled: true, filePath: '' };
  messageAnswer = { response: 0 };

  async showOpenDialog() {
    return this.openAnswer;
  }

  async showSaveDialog() {
    return this.saveAnswer;
  }

  async showMessageBox() {
    return this.messageAnswer;
  }

  showErrorBox(): void {}
}
