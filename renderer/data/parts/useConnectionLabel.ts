import type { SelectProps } from 'antd';
import { useTranslation } from 'react-i18next';

/** For selects of connections: the chosen one may have been deleted, or may not be used by whoever looks. */
export function useConnectionLabel(connections: readonly unknown[] | undefined): SelectProps['labelRender'] {
  const { t } = useTranslation('components/data');
  return ({ label, value }) => label ?? (connections ? t('unavailableConnection', { id: value }) : '');
}
