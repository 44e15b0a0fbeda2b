/*
 * Defines the table columns of masking rules, and the wording of an algorithm that the table, its
 * filter and the rule's details share.
 */
import type { Say } from '../../../locales/texts';
import type { MaskingRule } from '../../../services/masking_rule';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { getRuleReplaceText, WHOLE } from './rules';

/**
 * Everything other than `WHOLE` reads as masking by characters, a missing algorithm included.
 */
export const algorithmText = (algorithm: unknown, t: Say<'pages/dataDesensitization'>) =>
  t(algorithm === WHOLE ? 'algorithm.whole' : 'algorithm.characters');

export const maskingColumns = (t: Say<'pages/dataDesensitization'>): DynamicColumn<MaskingRule>[] => [
  { key: 'name', title: t('columns.name'), dataIndex: 'name', width: 180, sorter: true },
  {
    key: 'algorithm',
    title: t('columns.algorithm'),
    dataIndex: 'algorithm',
    width: 110,
    sorter: true,
    // The colour rests on the same comparison as the text, so the two can't disagree.
    render: (algorithm) => (
      <StatusTag type={algorithm === WHOLE ? 'warning' : 'info'}>{algorithmText(algorithm, t)}</StatusTag>
    ),
  },
  {
    key: 'replaceDesc',
    title: t('columns.replaceDesc'),
    width: 280,
    // There is no `dataIndex`, because the description is composed from several settings of the
    // rule; the cell's own value is therefore ignored.
    render: (_value, rule) => getRuleReplaceText(rule, t),
  },
  { key: 'user', title: t('columns.user'), dataIndex: 'user', width: 115, sorter: true },
  {
    key: 'update_time',
    title: t('columns.updateTime'),
    dataIndex: 'update_time',
    width: 140,
    sorter: true,
    render: (time) => formatTime(time as string),
  },
];
