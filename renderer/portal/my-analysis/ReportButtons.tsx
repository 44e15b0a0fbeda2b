/*
 * Renders the actions for the report on display, where the kind of the report and the rights of
 * the user decide which buttons appear. Kind and id are taken from the tree node and feed the
 * preview address, the rights checks, the publishing buttons and the lookup of a designer.
 * Exporting goes through the handle of the viewer, while a new publication status and the address
 * of the designer are passed up to the page.
 */
import { DownloadOutlined, DownOutlined, EditOutlined, ExportOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { openAddress } from '../../platform/openAddress';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';
import { type ExportKind, type ViewerHandle, viewerOf } from '../../shell/ui/viewers';
import { PublishButtons } from '../publishing/PublishButtons';
import { useReportRights } from '../reportRights';
import { designerOf } from './designers';
import { idOf, kindOf } from './tree';

const EXPORTS: readonly ExportKind[] = ['picture', 'pdf', 'workbook'];

interface ReportButtonsProps {
  report: ResourceNode;
  /**
   * Empty while no viewer is mounted; an export then does nothing.
   */
  viewer: RefObject<ViewerHandle | null>;
  /** Opens the designer at this address. */
  onDesign(address: string): void;
  onPublishStatus(status: number): void;
}

/** What the user can do with the report that is shown. */
export function ReportButtons({ report, viewer, onDesign, onPublishStatus }: ReportButtonsProps) {
  const { t } = useTranslation(['pages/analysis', 'common']);
  const { mayDo } = useReportRights();
  const [exporting, run] = useSingleRuns();
  const kind = kindOf(report);
  const id = idOf(report);
  // Without the right to edit, or without a route for the designer in this client, this is
  // undefined and the edit button is left out. A dashboard with the id 5 gives
  // "/chart-designer?id=5".
  const designer = mayDo('edit', kind) ? designerOf(kind, id) : undefined;
  return (
    <>
      {viewerOf(kind) && (
        <Button icon={<ExportOutlined />} onClick={() => openAddress(`/report-preview?id=${encodeURIComponent(id)}`)}>
          {t('xinchuangkou')}
        </Button>
      )}
      {kind === 'dashboard' && mayDo('export', kind) && (
        <ChoiceMenu
          menu={{
            items: EXPORTS.map((key) => ({
              key,
              label: t(`exports.${key}`),
              // The three formats share the key "export", so the button shows as loading whichever
              // of them is running. A viewer without exportAs is passed over silently.
              onClick: () => void run('export', () => viewer.current?.exportAs?.(key)),
            })),
          }}
        >
          <Button icon={<DownloadOutlined />} loading={exporting.size > 0}>
            {t('daochu')}
            <DownOutlined />
          </Button>
        </ChoiceMenu>
      )}
      <PublishButtons
        item={{ id, title: report.title, kind }}
        publish_status={report.publish_status}
        canShare={mayDo('share', kind)}
        canPublish={mayDo('publish', kind)}
        onPublishStatus={onPublishStatus}
      />
      {designer && (
        <Button type="primary" icon={<EditOutlined />} onClick={() => onDesign(designer)}>
          {t('common:bianji')}
        </Button>
      )}
    </>
  );
}
