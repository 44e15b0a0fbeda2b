/*
 * Defines the known message types and the search conditions above the message list: a title
 * search, a type choice and a date range that is split over two query keys.
 */
import type { Say } from '../../../locales/texts';
import type { QueryCondition } from '../../ui/list/queryCondition';

/**
 * The union type is derived from this list; a new entry also needs a leixing_ text and a tone in
 * messageColumns.
 */
export const MESSAGE_TYPES = ['publish', 'approval', 'task', 'system'] as const;
export type MessageType = (typeof MESSAGE_TYPES)[number];

export function messageFilters(t: Say<'pages/message'>): QueryCondition[] {
  return [
    { key: 'search', label: t('biaoti'), placeholder: t('qingshurubiaoti') },
    {
      key: 'type',
      label: t('leixing'),
      type: 'select',
      placeholder: t('quanbu'),
      width: 200,
      options: MESSAGE_TYPES.map((value) => ({ value, label: t(`leixing_${value}`) })),
    },
    {
      key: 'create_time',
      label: t('shijian'),
      type: 'dateRange',
      width: 300,
      dateKey: ['create_time_s', 'create_time_e'],
    },
  ];
}
