/** The user's messages, such as notices about reviews and approvals. */
import { http, type Query, service, YBI_BASE } from '../shell/core/service';

export interface MessageRecord {
  id: string | number;
  title?: string;
  content?: string;
  /** What the message is about, such as "publish". */
  type?: string;
  is_read?: boolean;
  sender?: string;
  create_time?: string;
}

export interface MessageQuery extends Query {
  /** From 1. */
  p: number;
  count: number;
}

export interface MessageList {
  results: MessageRecord[];
  count?: number;
}

/** Told to the window when messages came or were read; counters read their number again. */
export const MESSAGE_COUNT_EVENT = 'message-unread-count-updated';

const MESSAGES = `${YBI_BASE}/message/`;

export const getMessageList = (query: MessageQuery) => http.records<MessageList>(MESSAGES, query);

export const setMessageBatchRead = (data: { ids: MessageRecord['id'][] }) => http.post(`${MESSAGES}batch_read/`, data);

/** Asked in the background, so it never speaks up. */
export const getMessageUnreadCount = () =>
  service.get<{ count?: number }>(`${MESSAGES}unread_count/`, { skipErrorMessage: true });
