import { Viewer } from '../../shell/ui/Viewer';
import { ReportView, type ReportViewProps } from './ReportView';

interface PublishedViewProps
  extends Pick<
    ReportViewProps,
    'id' | 'entry' | 'pageId' | 'permissions' | 'isPhone' | 'watermark' | 'revision' | 'ref'
  > {
  /** 0 data sheet, 1 analysis, 2 spreadsheet report, 3 form: as publications and portal entries say it. */
  type: number;
}

const DATASHEET = 0;
const FORM = 3;

/** What stands in the portal, or is to stand there. */
export function PublishedView({ type, watermark, revision, ...item }: PublishedViewProps) {
  if (type === FORM) return <Viewer kind="form" {...item} />;
  if (type === DATASHEET) return <Viewer kind="datasheet" {...item} />;
  return <ReportView {...item} watermark={watermark} revision={revision} />;
}
