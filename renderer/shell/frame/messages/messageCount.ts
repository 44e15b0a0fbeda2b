/** Told to the window when messages came or were read; counters read their number again. */
export const MESSAGE_COUNT_EVENT = 'message-unread-count-updated';
