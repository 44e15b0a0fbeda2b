// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the values that messages are filled with
import type { PushTaskRecord } from '../../renderer/contracts/jobs';
import { dateUtils } from '../../renderer/kernel/relativeDates';
import type { StoredJob } from './JobBook';

export type StoredMessage = PushTaskRecord &
  StoredJob & {
    /** The account whose rights to the data hold: who has written it last. */
    author?: number;
  };

/** A message as its receivers got it. */
export interface SentMessage {
  task: number;
  type: number;
  receivers: string[];
  title: string;
  content: string;
}

/**
 * The place of a message modulo 4 picks its channel, so twelve messages use each one three times.
 * Type 1 is mail and gets addresses; the others get receivers and an app, which is 4 for type 3, 7
 * for type 4 and 8 for type 5.
 */
const CHANNELS = [3, 4, 5, 1];
const TOPICS = [
  '销售日报',
  '回款提醒',
  '库存预警',
  '周例会数据',
  '门店排名',
  '费用周报',
  '考勤异常',
  '交付延期',
  '质检通报',
  '客户跟进',
  '月度总结',
  '系统巡检',
];

/**
 * Single quotes keep these as plain text until `finished` fills them from a row. Messages at odd
 * places use this one, which does without the customer column.
 */
const REGION = '${column[大区]}';
const CUSTOMER = '${column[客户]}（${column[大区]}）';

/** Twelve messages over all channels. */
export function messages(now: Date): Omit<StoredMessage, 'id'>[] {
  return TOPICS.map((name, place) => {
    const type = CHANNELS[place % 4]!;
    const isMail = type === 1;
    return {
      organisation: 1,
      name,
      type,
      activate: place !== 11,
      status: 0,
      ...(place % 3 === 2
        ? { refresh_type: 3, refresh_cron: '0 9 * * 1' }
        : { refresh_type: 0, refresh_time: '08:30' }),
      last_result: place === 5 ? '部分完成' : place === 8 ? '-1' : '0',
      last_execute_time: new Date(now.getTime() - (place + 1) * 5_400_000).toISOString(),
      execute_count: 12 + place * 7,
      ...(place % 2 ? { user: '王芳', author: 102 } : { user: '林清', author: 101 }),
      ...(isMail
        ? {
            email_from: 6,
            email_to: ['managers@yunling.example', 'finance@yunling.example'],
            email_cc: [],
            email_bcc: [],
          }
        : {
            app: type === 3 ? 4 : type + 3,
            receivers: {
              users: [
                { id: 102, name: '王芳' },
                { id: 103, name: '陈浩' },
              ],
              departments: place === 0 ? [{ id: 14, name: '销售中心' }] : [],
            },
          }),
      title: `${name} \${date[1,%Y-%m-%d]}`,
      // Customers are hidden from 王芳.
      content: `数据截至 \${date[11,%Y-%m-%d]}，首张订单来自 ${place % 2 ? REGION : CUSTOMER}。`,
      data_sheet: 101,
      params: [{ name: '大区', value: '华东' }],
    };
  });
}

/**
 * March becomes "03", as `%m` and `%d` need it.
 */
const two = (value: number) => String(value).padStart(2, '0');

/** Fills dates in, and the values of a row. Nobody gets a message without the values that it names. */
export function finished(text: string, row: Record<string, unknown>, now: Date): string {
  // A token is either a date with a code and a format or a column. A column name runs up to the
  // first `]}`, so it may hold a single bracket. Because a function supplies the replacement, a
  // `$` in a value is kept as it is.
  return text.replace(
    /\$\{(?:date\[(\d+),([^\]]*)\]|column\[((?:(?!\]\}).)+)\])\}/g,
    (token, code?: string, format = '', column = '') => {
      // Without a code the token names a column. `in` tells a missing column, which stops the
      // whole message, from one that is null, which becomes empty text.
      if (!code && !(column in row)) throw new Error(`数据表中没有“${column}”的值`);
      if (!code) return String(row[column] ?? '');
      const date = dateUtils(code, now);
      // A code that yields no date leaves its placeholder in the text and stops nothing.
      if (!date) return token;
      const parts: Record<string, string> = {
        Y: String(date.getFullYear()),
        m: two(date.getMonth() + 1),
        d: two(date.getDate()),
      };
      // On 31 March 2026 `%Y-%m-%d` gives 2026-03-31 for a code that means that day. Other letters
      // after a percent sign are not matched and stay.
      return format.replace(/%([Ymd])/g, (_part: string, name: string) => parts[name] ?? '');
    },
  );
}
