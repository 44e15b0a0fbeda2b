/** The ways on which messages reach people. */

import { DingtalkOutlined, MailOutlined, WechatWorkOutlined } from '@ant-design/icons';
import type { Say, TextIn } from '../../../locales/texts';

export const MAIL = 1;

/** In the order of the menu. */
export const CHANNELS = [3, 4, 5, MAIL] as const;
/**
 * Derived from the menu's list, so a code added there makes the compiler ask for its name, colour
 * and icon below.
 */
type Channel = (typeof CHANNELS)[number];

type Name = TextIn<'pages/datapush', 'inheritConfig.tuisong'>;
const USUAL = 3;
const NAMES: Record<Channel, Name> = { 1: 'youjian', 3: 'qiyeweixin', 4: 'dingding', 5: 'feishu' };
const KEY = 'pages/datapush:inheritConfig.tuisong';
const LARK = 5;
/**
 * The icon library's part leaves out LARK, which ChannelIcon draws itself.
 */
const ICONS: Record<Exclude<Channel, typeof LARK>, typeof MailOutlined> = {
  ...{ 1: MailOutlined, 3: WechatWorkOutlined, 4: DingtalkOutlined },
};
const COLOURS: Record<Channel, string> = { 1: '#f59e0b', 3: '#10b981', 4: '#3b82f6', 5: '#14b8a6' };

/**
 * Takes numbers and numeric strings: "4" gives 4, while null becomes 0 and gives undefined.
 * Returning the entry of the list, not the input, is what makes the result a Channel.
 */
const channelOf = (type: unknown): Channel | undefined => CHANNELS.find((code) => code === Number(type));

/** Every code but that of e-mails stands for an application, of which the first is usual. */
export const getPushTypeName = (
  type: unknown,
  t: Say<['pages/datapush', 'pages/dataGovernance', 'common', 'components/task']>,
): string => t(`${KEY}.${NAMES[channelOf(type) ?? USUAL]}`);

export const isKnownChannel = (type: unknown): boolean => channelOf(type) !== undefined;

interface ChannelIconProps {
  type: unknown;
  size?: number;
  colour?: string;
  /** Menus give one to the icons of their items. */
  className?: string;
}

export function ChannelIcon({ type, size = 16, colour, className = '' }: ChannelIconProps) {
  // An unknown code gets the envelope here, whereas getPushTypeName falls back to the name of
  // channel 3.
  const code = channelOf(type) ?? MAIL;
  const color = colour ?? COLOURS[code];
  // This branch has to come before the lookup in ICONS: it narrows the code to those that have an
  // entry there.
  if (code === LARK) {
    return (
      <svg
        className={`anticon ${className}`}
        width={size}
        height={size}
        viewBox="0 0 24 24"
        fill={color}
        aria-hidden="true"
      >
        <path d="M5 4h8c2 2 3 5 3.3 7.600C15 12 13.500 13.300 12 15 10 10.500 8 7 5 4Z" />
        <path
          d="M3 8.500c3.500 4 8 7 13 8 2.500-.500 4-2.500 6-6-2-1-4.500-.500-6 1-2 2-4 4-6.500 4C7 14.500 5 12 3 8.500Z"
          opacity=".7"
        />
        <path d="M3 9.500v8c3.500 3 10 3.500 14-.500-5 .500-10-2.500-14-7.500Z" />
      </svg>
    );
  }
  const Icon = ICONS[code];
  return <Icon className={className} style={{ color, fontSize: size }} />;
}
