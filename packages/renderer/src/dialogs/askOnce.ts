import type { MessageBoxAnswer, MessageBoxOptions } from '@velkor-desktop/core-api/message-box';

/** The questions that wait for an answer. */
const asked = new Set<string>();

/** Asks in a message box. Who clicks twice sees it once: while a question is open, the same one gets no response. */
export async function askOnce(question: MessageBoxOptions): Promise<MessageBoxAnswer> {
  const key = JSON.stringify(question);
  if (asked.has(key)) return {};
  asked.add(key);
  try {
    return await window.showMessageBox(question);
  } finally {
    asked.delete(key);
  }
}
