import { Button } from 'antd';
import { type ReactNode, useEffect, useEffectEvent, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { isReadableSetting } from '../../kernel/reportKind';
import type { ReportRecord } from '../../services/bi';
import { desktopBridge } from '../../shell/core/bridge';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { useWindowTitle } from '../../shell/ui/hooks/useWindowTitle';
import { Viewer } from '../../shell/ui/Viewer';
import { type ViewerProps, viewedKind } from '../../shell/ui/viewers';
import { useMayOpenReport, useViewerRights } from '../reportRights';
import { useReport } from './useReport';

export interface ReportViewProps extends Omit<ViewerProps, 'record'> {
  onRead?(report: ReportRecord): void;
  /** Another number reads the report again, and shows it anew if it has changed. */
  revision?: number;
  /** Lies over it in place of its own watermark. */
  watermark?: Id;
  /** It has the window to itself, and names it. */
  isPage?: boolean;
  /** What the user can do where the report can't be shown. */
  wayOut?: ReactNode;
}

const GONE = 404;
const REFUSED = 403;
/** Of a public link that doesn't lead so far, or not any more: whoever is logged in is led to the login instead. */
const UNKNOWN = 401;
/** What came is no report. */
const DAMAGED = 500;

/** A saved report of any kind by its id. */
export function ReportView({ onRead, revision, watermark, isPage = false, wayOut, ...props }: ReportViewProps) {
  const { t } = useTranslation(['components/viewer', 'common']);
  const { report, failure: status, retry, readAgain } = useReport(props.id, revision);
  const mayOpen = useMayOpenReport();
  const isHidden = isPage && report !== undefined && !mayOpen(report);
  // Live pages may be plain markup. All others would show as an empty page.
  const isDamaged = useMemo(
    () => report !== undefined && viewedKind(report) !== 'html' && !isReadableSetting(report.setting),
    [report],
  );
  const failure = status === UNKNOWN || isHidden ? REFUSED : isDamaged ? DAMAGED : status;
  const tell = useEffectEvent(onRead ?? (() => {}));
  useEffect(() => {
    if (report) tell(report);
  }, [report]);
  useWindowTitle(isPage && !isHidden ? report?.name : undefined);

  const record = useMemo(() => (report && watermark ? { ...report, watermark } : report), [report, watermark]);
  const rightsOf = useViewerRights();
  const permissions = props.permissions ?? (report && rightsOf(report));
  if (record && permissions !== null && !isHidden && !isDamaged) {
    const shown = { kind: viewedKind(record), record, permissions };
    return <Viewer {...props} {...shown} onOutdated={readAgain} />;
  }
  if (failure === undefined) return <LoadingPage />;
  const isFinal = failure === GONE || failure === REFUSED;
  const retryButton = (
    <Button type="primary" onClick={retry}>
      {t('common:chongshi')}
    </Button>
  );
  const closeButton = isPage && desktopBridge()?.window.kind === 'child' && (
    <Button type="primary" onClick={() => window.close()}>
      {t('guanbichuangkou')}
    </Button>
  );
  return (
    <ResultPage
      status={isFinal ? failure : 500}
      title={t(failure === GONE ? 'baobiaobucunzai' : failure === REFUSED ? 'wuquanchakan' : 'baobiaojiazaishibai')}
      subTitle={failure === GONE ? t('keneng') : undefined}
      extra={isFinal ? (wayOut ?? closeButton) || undefined : retryButton}
      showHome={isPage}
    />
  );
}
