/*
 * Connects the page's requests to the services that ask the user something. For each bridge it
 * passes the service together with handlers for requests whose name or arguments differ from the
 * service's methods. The page's answers carry the id of a question, by which the service finds the
 * promise to settle.
 */
import { customPick } from '@velkor-desktop/core-api/bridge/customPick';
import { fileDialogs } from '@velkor-desktop/core-api/bridge/fileDialogs';
import { inputQuickPick } from '@velkor-desktop/core-api/bridge/inputQuickPick';
import { messageBox } from '@velkor-desktop/core-api/bridge/messageBox';
import type { OpenDialogOptions, SaveDialogOptions } from '@velkor-desktop/core-api/file-dialog';
import type { PageRequests } from '../ipc/PageRequests.ts';
import type { CustomPickRegistry } from './CustomPickRegistry.ts';
import type { DialogRegistry } from './DialogRegistry.ts';
import type { InputQuickPickRegistry } from './InputQuickPickRegistry.ts';
import type { MessageBox } from './MessageBox.ts';

/**
 * Pending questions live inside these objects, so answers must reach the same instances that
 * asked.
 */
interface DialogServices {
  messageBox: MessageBox;
  inputQuickPickRegistry: InputQuickPickRegistry;
  customPickRegistry: CustomPickRegistry;
  dialogRegistry: DialogRegistry;
}

export function handleDialogRequests(requests: PageRequests, services: DialogServices): void {
  const { inputQuickPickRegistry, customPickRegistry, dialogRegistry } = services;
  requests.answer(messageBox, services.messageBox, {
    // Without a button index the box was closed, and its caller gets no response.
    sendShowMessageBoxOnSelect: (id: number, buttonIndex?: number, dropdownIndex?: number) =>
      services.messageBox.onDidSelectButton(id, buttonIndex, dropdownIndex),
  });
  requests.answer(inputQuickPick, inputQuickPickRegistry, {
    sendShowInputBoxValue: (id: number, value?: string, error?: string) =>
      inputQuickPickRegistry.onInputBoxValueEntered(id, value, error),
    // The promise is returned, so the validator's message is the reply to this very request.
    sendShowInputBoxValidate: (id: number, value: string) => inputQuickPickRegistry.validate(id, value),
    // Missing indexes mean that the pick was dismissed; an empty array is a choice of nothing.
    sendShowQuickPickValues: (id: number, indexes?: number[]) =>
      inputQuickPickRegistry.onQuickPickValuesSelected(id, indexes),
    sendShowQuickPickOnSelect: (id: number, index: number) =>
      inputQuickPickRegistry.onDidSelectQuickPickItem(id, index),
  });
  requests.answer(customPick, customPickRegistry, {
    sendCustomPickItemsOnConfirmation: (id: number, indexes: number[]) =>
      customPickRegistry.onConfirmSelection(id, indexes),
    // Closing has its own request, whereas a quick pick is closed by leaving out the indexes.
    closeCustomPick: (id: number) => customPickRegistry.onClose(id),
  });
  requests.answer(fileDialogs, dialogRegistry, {
    // The page puts the response id first, the registry takes it last. The result is awaited but
    // not returned, since the choice travels in a separate message under that id.
    openDialog: async (responseId: string, options?: OpenDialogOptions) => {
      await dialogRegistry.openDialog(options, responseId);
    },
    saveDialog: async (responseId: string, options?: SaveDialogOptions) => {
      await dialogRegistry.saveDialog(options, responseId);
    },
  });
}
