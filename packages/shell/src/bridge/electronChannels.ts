/** What a page sends: the channel that it is for, and the values. */
export const MESSAGE_CHANNEL = 'page-message';

/** As `MESSAGE_CHANNEL`, after the channel on which the page waits for the reply. */
export const REQUEST_CHANNEL = 'page-request';
