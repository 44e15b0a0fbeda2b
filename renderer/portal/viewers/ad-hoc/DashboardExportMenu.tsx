/*
 * Offers a dashboard for saving as PDF or Excel and reports how that went. A choice in the menu
 * picks the export function from a table, which receives the component's own props unchanged.
 * While an export runs, or before there is a dashboard, the menu is disabled.
 */
import { DownloadOutlined, FileExcelOutlined, FilePdfOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Dashboard, DashboardConfig } from '../../../contracts/dashboard';
import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import { exportDashboardExcel, exportDashboardPdf } from '../../../dashboard/adhoc/export/dashboard';
import { feedback } from '../../../shell/core/feedback';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';

interface DashboardExportMenuProps {
  dashboard: Dashboard | undefined;
  name: string;
  pages: readonly AdHocPage[];
  dataSets: readonly AdHocDataSet[];
  /**
   * DashboardPage fills this with the layout for computers when the phone layout is on screen, and
   * leaves it out otherwise.
   */
  designed?: DashboardConfig;
}

/**
 * The keys must match those of the menu items, since the clicked key is used to look up the
 * function without a check.
 */
const EXPORTS = { pdf: exportDashboardPdf, excel: exportDashboardExcel };

/** Saves the dashboard as a picture on paper, or its figures as a workbook. */
export function DashboardExportMenu(props: DashboardExportMenuProps) {
  const { t } = useTranslation('components/viewer');
  const [running, run] = useSingleRuns();
  const isRunning = running.size > 0;
  // Errors end here: they are logged and shown, so the promise resolves either way and the run
  // counts as finished.
  const save = async (kind: keyof typeof EXPORTS) => {
    try {
      await EXPORTS[kind](props);
      feedback?.message.success(t(`exported.${kind}`));
    } catch (error) {
      console.error('仪表盘导出失败:', error);
      feedback?.message.error((error as Error).message || t('exportFailed'));
    }
  };
  return (
    <ChoiceMenu
      placement="bottomRight"
      disabled={!props.dashboard || isRunning}
      menu={{
        items: [
          { key: 'pdf', icon: <FilePdfOutlined />, label: t('exports.pdf') },
          { key: 'excel', icon: <FileExcelOutlined />, label: t('exports.excel') },
        ],
        // Both kinds share one empty key, and any running entry disables the whole menu, so a PDF
        // and a workbook aren't exported side by side.
        onClick: ({ key }) => void run('', () => save(key as keyof typeof EXPORTS)),
      }}
    >
      <Button
        className="yqt-viewer-export"
        type="text"
        size="small"
        icon={<DownloadOutlined />}
        loading={isRunning}
        disabled={!props.dashboard}
      >
        {t('export')}
      </Button>
    </ChoiceMenu>
  );
}
