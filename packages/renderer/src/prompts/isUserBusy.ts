import { isDialogOpen } from '@velkor-desktop/ui';

/** Where keys are typed; those of an embedded page aren't heard here. */
const TYPED_INTO = 'input, textarea, [contenteditable], iframe, webview';

/** Whether the next key or click may be meant for something else than a question that comes up now. */
export function isUserBusy(): boolean {
  return isDialogOpen() || Boolean(document.activeElement?.matches(TYPED_INTO));
}
