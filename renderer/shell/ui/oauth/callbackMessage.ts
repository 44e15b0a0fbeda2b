/** What the page at the end of an authorisation tells the window that opened it. */
export interface CallbackMessage {
  type: 'callback';
  res: { token?: string };
}

export function isCallbackMessage(data: unknown): data is CallbackMessage {
  const { type, res } = (data ?? {}) as Partial<CallbackMessage>;
  return type === 'callback' && typeof res === 'object' && res !== null;
}
