/*
 * Offers the data types of a column in a small select and hands the chosen code to the parent,
 * which holds the value.
 */
import { Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { EtlColumn } from '../../../contracts/jobs';
import type { Say } from '../../../locales/texts';

interface TypeSelectProps {
  value: EtlColumn['data_type'];
  onChange(type: EtlColumn['data_type']): void;
}

const TYPES = { 3: 'zifuchuan', 2: 'shuzi', 1: 'riqi', 4: 'zhengshu' } as const;

/** The data type of a column. */
export function TypeSelect({ value, onChange }: TypeSelectProps) {
  const { t } = useTranslation('pages/dataGovernance');
  return (
    <Select
      size="small"
      style={{ width: '100%' }}
      aria-label={t('dataGovernance.shujuleixing')}
      value={value}
      options={typeChoices(t)}
      onChange={onChange}
    />
  );
}

/**
 * The order is spelled out because JavaScript lists integer keys in ascending order: going through
 * TYPES itself would give 1, 2, 3, 4.
 */
export const typeChoices = (t: Say<'pages/dataGovernance'>) =>
  ([3, 2, 1, 4] as const).map((code) => ({ value: code, label: t(`dataGovernance.${TYPES[code]}`) }));
