/*
 * Defines the columns of the indicator table and the tag that tells how far an indicator's vector
 * is. The columns are built from the translate function, so a caller has to build them again when
 * that function changes. The status column draws the same VectorStatus that can also stand alone
 * outside the table.
 */
import { Tooltip } from 'antd';
import type { Say } from '../../locales/texts';
import type { CaliberItem } from '../../services/caliber';
import { listText } from '../../shell/core/translations';
import { formatTime } from '../../shell/ui/list/formatTime';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { Definition } from './Definition';
import { tableNames } from './record';

type Translate = Say<'caliber'>;

/** How far the server has come with turning a definition into a vector. */
export function VectorStatus({ item, t }: { item: CaliberItem; t: Translate }) {
  const { embedding_status: status, embedding_error: error } = item;
  if (status === 1) return <StatusTag type="success">{t('xiangliang_ready')}</StatusTag>;
  if (status === 2) {
    return (
      <StatusTag type="info">
        <span className="yqt-caliber-dots" aria-hidden>
          <i />
          <i />
          <i />
        </span>
        {t('xiangliang_processing')}
      </StatusTag>
    );
  }
  // Any status other than 1, 2 and -1 counts as waiting, and so does a missing one.
  if (status !== -1) return <StatusTag>{t('xiangliang_pending')}</StatusTag>;
  // The span gives the tooltip a plain DOM element for its ref and mouse handlers, whatever
  // StatusTag does with such props.
  return (
    <Tooltip title={error || t('xiangliang_failed')}>
      <span>
        <StatusTag type="error">{t('xiangliang_failed')}</StatusTag>
      </span>
    </Tooltip>
  );
}

export const indicatorColumns = (t: Translate): DynamicColumn<CaliberItem>[] => [
  { key: 'indicator_name', title: t('name'), dataIndex: 'indicator_name', width: 160 },
  {
    key: 'definition',
    title: t('definition'),
    dataIndex: 'definition',
    width: 340,
    // Without the fallback, a missing definition would be shown as the word "undefined".
    render: (text) => <Definition text={String(text ?? '')} />,
  },
  {
    key: 'target_tables',
    title: t('tables'),
    width: 180,
    // The title repeats the names, so they can be read on hover if the cell is too narrow for
    // them.
    render: (_value, { target_tables }) => <span title={tableNames(target_tables)}>{tableNames(target_tables)}</span>,
  },
  {
    key: 'aliases',
    title: t('aliases'),
    width: 140,
    render: (_value, { aliases }) => listText(aliases) || '-',
  },
  {
    key: 'embedding_status',
    title: t('status'),
    width: 130,
    render: (_value, item) => <VectorStatus item={item} t={t} />,
  },
  { key: 'description', title: t('zhibishuoming'), dataIndex: 'description', width: 180 },
  {
    key: 'update_time',
    title: t('updated'),
    dataIndex: 'update_time',
    width: 140,
    render: (time) => formatTime(time as string),
  },
];
