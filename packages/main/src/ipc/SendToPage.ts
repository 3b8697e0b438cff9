/** Sends a message to the main window's page; without one nobody hears it. */
export type SendToPage = (channel: string, ...args: unknown[]) => void;
