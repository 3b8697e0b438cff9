import type { MessageBoxButton, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';

export interface ButtonArrangement {
  /** From left to right; `index` is the button's place in the request. */
  buttons: { button: MessageBoxButton; index: number }[];
  /** Indexes into the request's buttons; -1 when there is none. */
  cancelIndex: number;
  defaultIndex: number;
  initialFocus: 'first' | 'last' | 'none';
}

type Request = Pick<MessageBoxOptions, 'buttons' | 'cancelId' | 'defaultId' | 'type'>;

/** The cancel button is the first, the default button the last. */
export function arrangeButtons(request: Request): ButtonArrangement {
  const labels = request.buttons?.length ? request.buttons : ['Dismiss'];
  const cancelIndex = findCancelIndex(labels, request.cancelId);
  const defaultIndex = findDefaultIndex(labels, cancelIndex, request.defaultId);

  const rank = (index: number): number => (index === cancelIndex ? -1 : index === defaultIndex ? 1 : 0);
  const buttons = labels
    .map((button, index) => ({ button, index }))
    .sort((a, b) => rank(a.index) - rank(b.index));

  const isCautious = request.type === 'danger' || defaultIndex === -1 || defaultIndex === cancelIndex;
  const cautiousFocus = buttons[0]?.index === cancelIndex ? 'first' : 'none';
  return { buttons, cancelIndex, defaultIndex, initialFocus: isCautious ? cautiousFocus : 'last' };
}

function findCancelIndex(buttons: MessageBoxButton[], cancelId = -1): number {
  if (cancelId >= 0) return cancelId;
  return buttons.findIndex(button => typeof button === 'string' && button.toLowerCase() === 'cancel');
}

function findDefaultIndex(buttons: MessageBoxButton[], cancelIndex: number, defaultId?: number): number {
  if (defaultId !== undefined && defaultId < buttons.length) return Math.max(defaultId, -1);
  return cancelIndex === 0 ? 1 : 0;
}
