import type { OpenDialogOptions, SaveDialogOptions } from '../file-dialog.ts';
import type { UriRecord } from '../uri-record.ts';
import { area } from './area.ts';
import { bridged } from './operation.ts';

/** Carries a dialog's request id and what the user chose: nothing when the dialog was cancelled. */
export const FILE_DIALOG_RESPONSE_CHANNEL = 'dialog:open-save-dialog-response';

/** The requests are answered without a result: that follows in a message of its own. */
export const fileDialogs = area('dialog', {
  /** The chosen paths. */
  openDialog: bridged<
    [options?: OpenDialogOptions],
    string[] | undefined,
    [requestId: string, options?: OpenDialogOptions],
    void
  >(),
  saveDialog: bridged<
    [options?: SaveDialogOptions],
    UriRecord | undefined,
    [requestId: string, options?: SaveDialogOptions],
    void
  >(),
});
