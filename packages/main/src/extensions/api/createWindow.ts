/*
 * Gives an extension its part of the user interface: messages, inputs, dialogs, progress,
 * notifications, status bar items and webviews. Things that stay on screen are handed to
 * extension.own, while questions simply return the answer's promise. Where the user should see who
 * is asking, the names come from the manifest.
 */
import type { StatusBarAlignment, StatusBarItem, WindowNamespace } from '@velkor-desktop/api';
import { StatusBarAlignLeft } from '@velkor-desktop/api/constants';
import { Uri } from '@velkor-desktop/core-api/uri';
import { StatusBarItem as StatusBarItemImpl } from '../../statusbar/StatusBarItem.ts';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import type { ApiServices } from './ApiServices.ts';
import { untilStopped } from './untilStopped.ts';

type WindowServices = Pick<
  ApiServices,
  | 'customPickRegistry'
  | 'dialogRegistry'
  | 'inputQuickPickRegistry'
  | 'messageBox'
  | 'notificationRegistry'
  | 'progressService'
  | 'statusBarRegistry'
  | 'webviewRegistry'
>;

export function createWindow(extension: AnalyzedExtension, services: WindowServices): WindowNamespace {
  const { dialogRegistry, inputQuickPickRegistry, messageBox, notificationRegistry, progressService } =
    services;
  const { webviewRegistry } = services;
  const { id, manifest } = extension;
  // Fixes the type first and returns the function that extensions call, so that the four kinds of
  // message differ in nothing else. The buttons are gathered into an array.
  const showMessage =
    (type: string): WindowNamespace['showInformationMessage'] =>
    (message, ...buttons) =>
      messageBox.showDialog(type, manifest.displayName, message, buttons);

  function createStatusBarItem(alignment?: StatusBarAlignment, priority?: number): StatusBarItem;
  function createStatusBarItem(priority: number): StatusBarItem;
  // A number in first place is a priority, and the item then stands on the left: (10) gives left
  // with 10. Otherwise the arguments keep their places: (undefined, 5) leaves the alignment to the
  // item.
  function createStatusBarItem(first?: StatusBarAlignment | number, second?: number): StatusBarItem {
    const { statusBarRegistry } = services;
    const item =
      typeof first === 'number'
        ? new StatusBarItemImpl(statusBarRegistry, StatusBarAlignLeft, first)
        : new StatusBarItemImpl(statusBarRegistry, first, second);
    return extension.own(item);
  }

  return {
    showInformationMessage: showMessage('info'),
    showWarningMessage: showMessage('warning'),
    showErrorMessage: showMessage('error'),
    showDangerMessage: showMessage('danger'),

    showInputBox: (options, token) => inputQuickPickRegistry.showInputBox(options, token),
    showQuickPick: inputQuickPickRegistry.showQuickPick.bind(inputQuickPickRegistry),
    createCustomPick: () => extension.own(services.customPickRegistry.createCustomPick()),
    // A dialog without a result stays undefined; it isn't turned into an empty list.
    showOpenDialog: async options => (await dialogRegistry.openDialog(options))?.map(path => Uri.file(path)),
    showSaveDialog: options => dialogRegistry.saveDialog(options),

    // The route of the details gets the same prefix as in createNavigation, so that it leads to a
    // route the extension registered. The task runs in untilStopped, so the progress ends with an
    // error when the extension stops first.
    withProgress: ({ details, ...options }, task) =>
      progressService.withProgress(
        { ...options, details: details && { ...details, routeId: `${id}.${details.routeId}` } },
        (progress, token) => untilStopped(extension, () => task(progress, token)),
      ),
    // The id follows the spread, so options can't set another one. Type and title are only filled
    // in where they are null or undefined.
    showNotification: options =>
      extension.own(
        notificationRegistry.addNotification({
          ...options,
          extensionId: id,
          type: options.type ?? 'info',
          title: options.title ?? manifest.name,
        }),
      ),
    createStatusBarItem,

    createWebviewPanel: (viewType, title, options) =>
      extension.own(webviewRegistry.createWebviewPanel(extension.descriptor, viewType, title, options)),
    listWebviews: async () => webviewRegistry.listSimpleWebviews(),
  };
}
