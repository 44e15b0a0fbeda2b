import { ArrowLeftOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Dashboard, PenetrationConfig } from '../../contracts/dashboard';
import { linkDialogSize } from '../../dashboard/records/penetration';
import { openAddress } from '../../platform/openAddress';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import type { ViewerProps } from '../../shell/ui/viewers';
import { DashboardHost, type DashboardHostProps } from './DashboardHost';
import { LinkTarget } from './LinkTarget';
import { addressOfJump, openByType } from './openByType';
import './viewers.css';

interface LMChartShowProps extends Pick<DashboardHostProps, 'report' | 'query' | 'permissions' | 'isPhone'> {
  id: ViewerProps['id'];
  ref?: ViewerProps['ref'];
}

interface OpenLink {
  content: PenetrationConfig;
  address: string;
}

/** A running dashboard with what its links open. */
export function LMChartShow({ id, report, ref, ...dashboardProps }: LMChartShowProps) {
  const { t } = useTranslation('components/viewer');
  const root = useRef<HTMLDivElement>(null);
  const instance = useRef<Dashboard>(null);
  // Both belong to the report that is shown.
  const [links, setLinks] = useState<{ of: unknown; inPlace?: OpenLink; dialog?: OpenLink }>({ of: report });
  const { inPlace, dialog } = links.of === report ? links : {};
  useImperativeHandle(ref, () => ({ refresh: () => instance.current?.refreshEvent() }));

  const onCreated = useCallback(
    (dashboard: Dashboard) => {
      instance.current = dashboard;
      dashboard.on('_penetrate', async (request) => {
        const { content } = request;
        if (!content) return;
        const address = await addressOfJump(request, dashboard);
        if (instance.current !== dashboard) return;
        openByType(content, address, {
          element: root.current,
          openAddress,
          showInPlace: (to) => setLinks({ of: report, inPlace: { content, address: to } }),
          showInDialog: (to) => setLinks((shown) => ({ ...shown, of: report, dialog: { content, address: to } })),
        });
      });
      return () => {
        instance.current = null;
      };
    },
    [report],
  );

  const size = dialog && linkDialogSize(dialog.content);
  return (
    <div ref={root} className="yqt-viewer" data-report={id}>
      {inPlace && (
        <div className="yqt-viewer-place">
          <Button type="text" icon={<ArrowLeftOutlined />} onClick={() => setLinks({ of: report })}>
            {t('fanhui', { name: report.name })}
          </Button>
          <LinkTarget address={inPlace.address} title={inPlace.content.reportName} />
        </div>
      )}
      <div className="yqt-viewer-main" hidden={Boolean(inPlace)}>
        <DashboardHost report={report} openAddress={openAddress} onCreated={onCreated} {...dashboardProps} />
      </div>
      <BasicModal
        open={Boolean(dialog)}
        title={dialog?.content.reportName || t('lianjie')}
        width={size?.width}
        bodyStyle={{ height: size?.height }}
        maskClosable
        showFooter={false}
        onCancel={() => setLinks((shown) => ({ ...shown, dialog: undefined }))}
      >
        {dialog && <LinkTarget address={dialog.address} title={dialog.content.reportName} />}
      </BasicModal>
    </div>
  );
}
