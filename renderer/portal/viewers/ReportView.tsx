import { Button } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReportRecord } from '../../services/bi';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { Viewer } from '../../shell/ui/Viewer';
import { type ViewerProps, viewedKind } from '../../shell/ui/viewers';
import { useReport } from './useReport';

interface ReportViewProps extends Omit<ViewerProps, 'record' | 'permissions'> {
  permissionsOf?(report: ReportRecord): ViewerProps['permissions'];
  /** What the user can do where the report can't be shown. */
  wayOut?: ReactNode;
}

const GONE = 404;
const REFUSED = 403;

/** A saved report of any kind by its id. */
export function ReportView({ permissionsOf, wayOut, ...props }: ReportViewProps) {
  const { t } = useTranslation(['components/viewer', 'common']);
  const { report, failure, retry } = useReport(props.id);
  if (report) {
    return <Viewer {...props} kind={viewedKind(report)} record={report} permissions={permissionsOf?.(report)} />;
  }
  if (failure === undefined) return <LoadingPage />;
  const again = (
    <Button type="primary" onClick={retry}>
      {t('common:chongshi')}
    </Button>
  );
  if (failure === GONE) {
    return <ResultPage status={404} title={t('baobiaobucunzai')} subTitle={t('keneng')} extra={wayOut ?? again} />;
  }
  return (
    <ResultPage
      status={failure === REFUSED ? 403 : 500}
      title={t(failure === REFUSED ? 'wuquanchakan' : 'baobiaojiazaishibai')}
      extra={failure === REFUSED ? (wayOut ?? again) : again}
    />
  );
}
