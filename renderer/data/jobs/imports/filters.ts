/*
 * Describes the search conditions of the import list.
 */
import type { QueryCondition } from '../../../shell/ui/list/queryCondition';
import type { Translate } from '../parts/jobColumns';
import { kindChoices } from './kinds';

/**
 * An option's value is its position in the array, from 0 for gudingshijian to 3 for
 * zhixingshijiancelve, so reordering the keys changes what is asked for.
 */
export const scheduleFilter = (t: Translate): QueryCondition => ({
  key: 'refresh_type',
  label: t('common:job.schedule'),
  type: 'select',
  width: 180,
  options: (['gudingshijian', 'gudingjiange', 'shougongzhixing', 'zhixingshijiancelve'] as const).map((key, value) => ({
    value,
    label: t(`dataGovernance.${key}`),
  })),
});

export const importFilters = (t: Translate): QueryCondition[] => [
  { key: 'search', label: t('common:job.name') },
  { key: 'type', label: t('common:job.kind'), type: 'select', width: 220, options: kindChoices(t) },
  scheduleFilter(t),
];
