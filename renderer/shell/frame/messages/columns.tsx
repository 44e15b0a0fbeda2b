/*
 * Describes the columns of the message table, with the type drawn as a coloured tag. The type
 * names come from MESSAGE_TYPES, so the table and the type filter offer the same set.
 */
import type { Say } from '../../../locales/texts';
import type { MessageRecord } from '../../../services/message';
import { formatTime } from '../../ui/list/formatTime';
import { StatusTag } from '../../ui/list/StatusTag';
import type { DynamicColumn } from '../../ui/table/columns';
import { MESSAGE_TYPES } from './filters';

/**
 * Each entry of MESSAGE_TYPES needs a tone here, or the lookup in render no longer compiles.
 */
const TONES = { publish: 'info', approval: 'warning', task: 'success', system: 'neutral' } as const;

/**
 * The widths up to the time add up to 248 + 96 + 104 + 128 = 576; the content would add 360.
 */
export function messageColumns(t: Say<'pages/message'>): DynamicColumn<MessageRecord>[] {
  // Up to the time, they fit the smallest window.
  return [
    { key: 'title', title: t('biaoti'), dataIndex: 'title', width: 248, sorter: true },
    {
      key: 'type',
      title: t('leixing'),
      dataIndex: 'type',
      width: 96,
      render(type: string) {
        // Finding the value in the list narrows a plain string to a known type. An unknown type
        // such as 'other' gets no tone and shows its raw text.
        const known = MESSAGE_TYPES.find((one) => one === type);
        return <StatusTag type={known && TONES[known]}>{known ? t(`leixing_${known}`) : type}</StatusTag>;
      },
    },
    { key: 'sender', title: t('fasongren'), dataIndex: 'sender', width: 104, sorter: true },
    {
      key: 'create_time',
      title: t('shijian'),
      dataIndex: 'create_time',
      width: 128,
      sorter: true,
      render: formatTime,
    },
    { key: 'content', title: t('neirong'), dataIndex: 'content', width: 360 },
  ];
}
