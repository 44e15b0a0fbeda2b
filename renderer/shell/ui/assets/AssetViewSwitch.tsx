/*
 * Offers the grid and table modes as two segments. It keeps no state: the caller has to pass the
 * chosen mode back as the value before the selection moves.
 */
import { AppstoreOutlined, UnorderedListOutlined } from '@ant-design/icons';
import { Segmented } from 'antd';
import { useTranslation } from 'react-i18next';
import type { AssetViewMode } from '../list/usePersistentAssetView';

interface AssetViewSwitchProps {
  value: AssetViewMode;
  onChange(mode: AssetViewMode): void;
}

/** Switches between cards and table. */
export function AssetViewSwitch({ value, onChange }: AssetViewSwitchProps) {
  const { t } = useTranslation('common');
  // The segments show icons without text, so the aria-label names them for screen readers.
  return (
    <Segmented<AssetViewMode>
      value={value}
      onChange={onChange}
      options={[
        { value: 'grid', icon: <AppstoreOutlined aria-label={t('shitu.grid')} />, title: t('shitu.grid') },
        { value: 'table', icon: <UnorderedListOutlined aria-label={t('shitu.table')} />, title: t('shitu.table') },
      ]}
    />
  );
}
