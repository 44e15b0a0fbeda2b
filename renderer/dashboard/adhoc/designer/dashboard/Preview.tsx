/*
 * Shows the dashboard in a dialog with the same viewer that takes whole records, by building such
 * a record in memory from the page, its component pages and the data sets.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet, DashboardPageConfig, DeviceMode } from '../../../../contracts/workspace';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { Viewer } from '../../../../shell/ui/Viewer';
import type { ComponentPage } from '../../chart/component';
import type { DesignerPageProps } from '../pages';

interface PreviewProps {
  page: DesignerPageProps<'dashboard'>['page'];
  config: DashboardPageConfig;
  componentPages: readonly ComponentPage[];
  dataSets: readonly AdHocDataSet[];
  mode: DeviceMode;
  onClose(): void;
}

const ANALYSIS = 3;
/**
 * The height follows the window up to a limit: a window 900 pixels high gives 720, and from 1055
 * on it stays at 844.
 */
const PHONE = { width: 423, height: 'min(80vh, 844px)' };

/** The dashboard as readers will see it, before anybody has saved it. */
export function Preview({ page, config, componentPages, dataSets, mode, onClose }: PreviewProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  // Memoized so that the viewer keeps the same record object until one of its parts changes. The
  // dashboard stands behind the component pages with the `config` passed in, not the one in
  // `page`, and is shown even if the page itself is marked hidden.
  const record = useMemo(
    () => ({
      type: ANALYSIS,
      name: page.name,
      setting: {
        analysis_mode: 'ad_hoc',
        workspace: { activePageId: page.id, pages: [...componentPages, { ...page, hidden: false, config }] },
        data: { dataConfig: dataSets },
      },
    }),
    [page, config, componentPages, dataSets],
  );
  const isPhone = mode === 'mobile';
  return (
    <BasicModal
      open
      title={t('preview')}
      width={isPhone ? PHONE.width : '92vw'}
      bodyStyle={{ height: isPhone ? PHONE.height : '82vh', padding: 0 }}
      showFooter={false}
      maskClosable
      onCancel={onClose}
    >
      <Viewer kind="adHoc" id={page.id} record={record} pageId={page.id} isPhone={isPhone} />
    </BasicModal>
  );
}
