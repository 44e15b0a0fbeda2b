/*
 * Serves each user's messages and favourite modules, both kept in memory. Lists are made when they
 * are first asked for and then kept, so marks and additions last as long as the server's data. The
 * message routes and the returned control work on the same list through `messagesOf`, so a message
 * sent by other code shows up in the list and in the unread count. In the demo a list starts with
 * generated messages, otherwise empty.
 */
import type { Account } from '../data/company';
import { accounts, organisations } from '../data/company';
import { reply, type SampleRequest } from '../http';
import { isWithin } from '../moments';
import { page } from '../paging';
import { repeatable } from '../random';
import type { SampleServer } from '../server';

interface Message {
  id: number;
  title: string;
  content: string;
  type: 'publish' | 'approval' | 'task' | 'system';
  is_read: boolean;
  sender: string;
  create_time: string;
}

export interface ShellFrameControl {
  /** Each user's messages, newest first. */
  messagesOf(account: Account): Message[];
  send(account: Account, message: Pick<Message, 'title' | 'content' | 'type' | 'sender'>): void;
}

const MESSAGES_OF_ONE = 5000;
/**
 * The newest 38 messages start as unread, the others as read.
 */
const UNREAD = 38;

const subjects = [
  '华东大区销售日报',
  '应收账款账龄分析',
  '门店库存周转',
  '采购到货及时率',
  '产线良率看板',
  '费用预算执行表',
];
/**
 * Wording by type. Functions, because the subject is picked for each message; the system notice
 * ignores it.
 */
const kinds: { type: Message['type']; title(subject: string): string; content(subject: string): string }[] = [
  {
    type: 'publish',
    title: (subject) => `「${subject}」申请发布到数据门户`,
    content: (subject) =>
      `请在三个工作日内审核「${subject}」的发布申请。发布后，申请范围内的同事可以在数据门户中查看。`,
  },
  {
    type: 'approval',
    title: (subject) => `「${subject}」的填报记录等待审批`,
    content: (subject) => `「${subject}」有新的填报记录提交，轮到您审批。`,
  },
  {
    type: 'task',
    title: (subject) => `「${subject}」推送任务已完成`,
    content: (subject) => `「${subject}」已按计划推送给全部接收人。`,
  },
  {
    type: 'system',
    title: () => '平台将于本周六 22:00 升级',
    content: () => '升级约需一小时，期间无法打开报表和表单。正在运行的数据任务会在升级后继续。',
  },
];

/** What the frame of the main window asks for: messages and favourites. */
export function shellFrameRoutes(server: SampleServer): ShellFrameControl {
  const messages = new Map<number, Message[]>();
  const favourites = new Map<string, Set<string>>();
  const isDemo = server.seed === 'demo';
  const minutesAgo = (minutes: number) => new Date(server.now.getTime() - minutes * 60_000).toISOString();

  const control: ShellFrameControl = {
    messagesOf(account) {
      // Callers get the kept array itself, not a copy. Marking as read and `send` depend on that.
      let list = messages.get(account.id);
      if (!list) {
        list = isDemo ? writeMessages(account) : [];
        messages.set(account.id, list);
      }
      return list;
    },
    send(account, message) {
      const list = control.messagesOf(account);
      // The highest id plus one: 5001 after the demo's 5000 messages. The 0 makes an empty list
      // start at 1.
      const id = Math.max(0, ...list.map((one) => one.id)) + 1;
      // Put in front, which keeps the list newest first.
      list.unshift({ ...message, id, is_read: false, create_time: minutesAgo(0) });
    },
  };

  function writeMessages(account: Account): Message[] {
    // Seeded with the account's id, so users differ from each other.
    const next = repeatable(account.id);
    const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
    const colleagues = accounts.filter(({ id }) => id !== account.id);
    // Grows along the list by up to 180 minutes a message, so times run backwards from now and
    // agree with the falling ids.
    let minutes = 0;
    return Array.from({ length: MESSAGES_OF_ONE }, (_, index) => {
      const { type, title, content } = pick(kinds);
      const subject = pick(subjects);
      minutes += Math.ceil(next() * 180);
      return {
        id: MESSAGES_OF_ONE - index,
        title: title(subject),
        content: content(subject),
        type,
        is_read: index >= UNREAD,
        sender: type === 'system' ? (organisations[0]?.name ?? '') : pick(colleagues).name,
        create_time: minutesAgo(minutes),
      };
    });
  }

  const messagePath = '/api/yqt/message/';
  // Query values are text, so `is_read` is compared as 'true' or 'false'. A missing or empty
  // filter lets everything through. Sorting comes before paging, so a page is a part of the whole
  // ordered result.
  server.get(messagePath, ({ account, query }) => {
    const { search = '', type, is_read, create_time_s, create_time_e, ordering = '-create_time' } = query;
    const found = control.messagesOf(account).filter((message) => {
      return (
        message.title.includes(search) &&
        (!type || message.type === type) &&
        (!is_read || String(message.is_read) === is_read) &&
        isWithin(message.create_time, create_time_s, create_time_e)
      );
    });
    return page(sortBy(found, ordering), query);
  });
  // The ids must be numbers, as in the messages: a Set doesn't find 12 by '12'. Unknown ids are
  // passed over.
  server.post(`${messagePath}batch_read/`, ({ account, body }) => {
    const ids = new Set(body.ids as number[]);
    for (const message of control.messagesOf(account)) if (ids.has(message.id)) message.is_read = true;
    return { status: 'ok' };
  });
  server.get(`${messagePath}unread_count/`, ({ account }) => ({
    count: control.messagesOf(account).filter((message) => !message.is_read).length,
  }));

  const favouritePath = '/api/yqt/favorite_module/';
  // Kept per user and organisation, under a key such as `7/1`, so one user has separate favourites
  // in each organisation.
  const favouritesOf = ({ account, organisationId }: SampleRequest) => {
    const key = `${account.id}/${organisationId}`;
    const known = favourites.get(key) ?? new Set(isDemo ? ['m_report', 'm_push'] : []);
    favourites.set(key, known);
    return known;
  };
  server.get(favouritePath, (request) => ({ value: [...favouritesOf(request)] }));
  server.post(favouritePath, (request) => {
    favouritesOf(request).add(String(request.body.module));
    return { value: [...favouritesOf(request)] };
  });
  // Removing a module that isn't a favourite also answers 204.
  server.route('DELETE', favouritePath, (request) => {
    favouritesOf(request).delete(String(request.body.module));
    return reply(204);
  });
  return control;
}

/**
 * For `-create_time` the sign is -1, so the later time comes first. ISO times in one format sort
 * correctly as text. toSorted leaves the given array alone, and equal rows keep their order.
 */
function sortBy(rows: Message[], ordering: string): Message[] {
  const field = ordering.replace(/^-/, '') as keyof Message;
  const sign = ordering.startsWith('-') ? -1 : 1;
  return rows.toSorted((one, other) => (one[field] < other[field] ? -sign : one[field] > other[field] ? sign : 0));
}
