/*
 * Shows one sheet under tabs for its rows, columns and updating, with a watermark in the same
 * container. The parent owns the sheet: saved changes go up through onSaved, and opening a tab
 * asks the parent to reload.
 */
import { Spin } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataAssetTable } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { getWatermarkDetail } from '../../../services/watermarks';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { PageTabs } from '../../../shell/ui/page/PageTabs';
import { NWatermark } from '../../../shell/ui/watermark/NWatermark';
import { formatWatermarkConfig } from '../../../shell/ui/watermark/watermarkConfig';
import { DataFields } from '../detail/DataFields';
import { DataUpdate } from '../detail/DataUpdate';
import { SheetPreview } from '../preview/SheetPreview';
import { UnreadSheet } from '../preview/UnreadSheet';

interface SheetViewProps {
  sheet?: DataAssetTable;
  hasFailed: boolean;
  canEdit: boolean;
  /** Whether its rows may be seen; else its columns come first. */
  canPreview?: boolean;
  watermark?: Id;
  onReload(): void;
  onSaved(change: Partial<DataAssetTable>): void;
}

/**
 * The preview has to stay first, because slice(1) is what removes it for users who may not see
 * rows.
 */
const TABS = ['preview', 'fields', 'update'] as const;

/** One data sheet: its first rows, its columns, and how it stays current. */
export function SheetView({ sheet, canPreview = true, ...props }: SheetViewProps) {
  const { t } = useTranslation('pages/dataAsset');
  const { hasFailed, canEdit, watermark, onReload, onSaved } = props;
  const tabs = canPreview ? TABS : TABS.slice(1);
  const [chosen, setTab] = useState<(typeof TABS)[number]>('preview');
  // The choice starts as 'preview' even where that tab is missing; the fallback to 'fields' is
  // worked out on each render and leaves the stored choice alone.
  const tab = tabs.includes(chosen) ? chosen : 'fields';
  const { value: settings } = useLoaded(watermark, getWatermarkDetail);
  const watermarkConfig = useMemo(() => formatWatermarkConfig(settings), [settings]);
  // Failure is tested before the missing sheet, or a failed load without a sheet would show the
  // spinner instead of the retry.
  if (hasFailed) return <UnreadSheet onRetry={onReload} />;
  if (!sheet) return <Spin className="yqt-data-spin" />;
  const panel = { sheet, canEdit, onSaved };
  function open(next: typeof tab): void {
    setTab(next);
    onReload(); // others may have changed it meanwhile
  }
  // The key on the inner element remounts the panels for another sheet, so state held in them does
  // not carry over. New rows lead to the preview, or reload the current tab where previewing is
  // not allowed.
  return (
    <div className="yqt-sheet-view">
      <PageTabs
        activeKey={tab}
        items={tabs.map((key) => ({ key, label: t(`tabs.${key}`) }))}
        ariaLabel={sheet.name}
        onChange={(key) => open(key as typeof tab)}
      />
      <div key={sheet.id}>
        {tab === 'preview' && <SheetPreview sheet={sheet} />}
        {tab === 'fields' && <DataFields {...panel} />}
        {tab === 'update' && <DataUpdate {...panel} onNewRows={() => open(canPreview ? 'preview' : tab)} />}
        <NWatermark config={watermarkConfig} />
      </div>
    </div>
  );
}
