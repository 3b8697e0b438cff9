import { escapeMarkdown } from '@velkor-desktop/core-api/escapeMarkdown';

const LINE_BREAK = '  \n';

/** Tells of a failure in a message box of its own. */
export async function showFailure(title: string, message: string): Promise<void> {
  try {
    await window.showMessageBox({
      title,
      message: escapeMarkdown(message).replaceAll('\n', LINE_BREAK),
      type: 'error',
      buttons: ['Dismiss'],
    });
  } catch (error: unknown) {
    console.error(`Unable to tell of a failure: ${title}. ${message}`, error);
  }
}
