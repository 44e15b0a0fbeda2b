/*
 * Shows one live page in its frame, found by the id in the address, and offers a refresh, a
 * picture, a PDF and a check before publishing. The report is loaded first, useLivePage derives
 * the document and its resource from it, and HtmlBiRuntime draws them. The buttons reach the frame
 * through the runtime's handle, which is there only while the frame is mounted. Pictures also wait
 * for the runtime to say that it is ready.
 */
import { CheckCircleOutlined, FileImageOutlined, FilePdfOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { TFunction } from 'i18next';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { writePdf } from '../../../platform/output/pdfPages';
import { getReport } from '../../../services/bi';
import { getHtmlBiPreflight, type HtmlBiPreflight, recordHtmlBiSnapshot } from '../../../services/htmlBi';
import { failureText } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { feedback } from '../../../shell/core/feedback';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { needPermissionSummary } from '../../../shell/core/permissionSummary';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { EditorShell } from '../../../shell/ui/layout/EditorShell';
import { HtmlBiRuntime, type HtmlBiRuntimeHandle } from '../page/HtmlBiRuntime';
import { useLivePage } from '../page/useLivePage';

/** A live page as its readers see it, with the check before it is published, and pictures of it. */
export default function HtmlBiPreview() {
  const [query] = useSearchParams();
  const id = query.get('id') ?? '';
  // An address without an id, or with an empty one, ends here and nothing is loaded for it.
  if (!id) return <ResultPage status={404} />;
  // The key makes another id a new instance, so readiness and a running capture of one report are
  // not carried over to the next.
  return <HtmlBiPreviewContent key={id} reportId={id} mode={query.get('mode') ?? ''} />;
}

interface PreviewProps {
  reportId: string;
  /** "view" shows the page alone. */
  mode: string;
}

export function HtmlBiPreviewContent({ reportId, mode }: PreviewProps) {
  const { t } = useTranslation('pages/htmlBi');
  const { hasFeature } = useFeaturePermission();
  // Runs once after mounting. With a share UID no permission summary is asked for here.
  useEffect(() => {
    if (getShareUID() === '') needPermissionSummary();
  }, []);
  const { value: report, hasFailed, reload } = useLoaded(reportId, (id) => getReport(id));
  const runtime = useRef<HtmlBiRuntimeHandle>(null);
  // Turned on by the runtime's onReady. Until then the picture buttons are disabled and `take`
  // returns at once.
  const [isReady, setReady] = useState(false);
  const { document, resource } = useLivePage(reportId, report);

  // A failed check ends in a message and does not reject, so the button need not handle its
  // promise.
  const [isChecking, check] = useSingleRun(async () => {
    try {
      showPreflight(await getHtmlBiPreflight(reportId), t);
    } catch (error) {
      feedback?.message.error(await failureText(error, t('preflight.failed')));
    }
  });
  const [isTaking, setTaking] = useState(false);
  const take = async (type: 'png' | 'pdf') => {
    if (!isReady || !runtime.current || isTaking) return;
    setTaking(true);
    try {
      // A PDF is made from a JPEG, while a PNG is saved just as it was captured; only the PDF
      // needs the size.
      const { file, width, height } = await runtime.current.capture(type === 'png' ? 'png' : 'jpeg');
      const whole = type === 'png' ? file : await onOnePage(file, { width, height });
      downloadBlob(whole, `${sanitizeFileName(report?.name)}.${type}`);
      // The file is handed over before the snapshot is recorded. If recording fails, the reader
      // has the file already and still gets the message of failure.
      await recordHtmlBiSnapshot(reportId, type);
      feedback?.message.success(t('snapshot.done'));
    } catch (error) {
      console.error('[html-bi]', error);
      feedback?.message.error(await failureText(error, t('snapshot.failed')));
    } finally {
      // Runs after a failure too, as the buttons would otherwise stay disabled.
      setTaking(false);
    }
  };

  // Failure is asked for before the missing report, because a failed first load leaves none and
  // would look like one that is still going on.
  if (hasFailed) return <LoadFailed onRetry={reload} />;
  if (!report) return <LoadingPage />;
  if (!document) return <ResultPage status="info" title={t('empty')} subTitle="" showHome={false} />;
  // Of the runtime's errors only a content conflict is acted on here: the report is loaded again,
  // and the document is derived from the new one.
  const page = (
    <HtmlBiRuntime
      ref={runtime}
      document={document}
      resource={resource}
      title={report.name}
      onReady={() => setReady(true)}
      onError={({ code }) => code === 'content_conflict' && void reload()}
    />
  );
  if (mode === 'view') return page;
  // Gives false without the export feature, for which React draws nothing.
  const picture = (type: 'png' | 'pdf', icon: React.ReactNode) =>
    hasFeature('f_document_export') && (
      <Button icon={icon} disabled={!isReady || isTaking} onClick={() => void take(type)}>
        {t(`snapshot.${type}`)}
      </Button>
    );
  const actions = (
    <>
      <Button icon={<ReloadOutlined />} onClick={() => runtime.current?.refresh()}>
        {t('refresh')}
      </Button>
      {picture('png', <FileImageOutlined />)}
      {picture('pdf', <FilePdfOutlined />)}
      <Button type="primary" icon={<CheckCircleOutlined />} loading={isChecking} onClick={() => void check()}>
        {t('preflight.check')}
      </Button>
    </>
  );
  return (
    <EditorShell title={report.name} actions={actions}>
      {page}
    </EditorShell>
  );
}

/** What a PDF has room for on a page, in its units. */
const LONGEST_SIDE = 14_400;

function onOnePage(picture: Blob, size: { width: number; height: number }): Promise<Blob> {
  // Shrinks but never enlarges, with one scale for both sides. A picture of 1000 by 28800 gets 0.5
  // and becomes 500 by 14400; one of 800 by 600 keeps 1.
  const scale = Math.min(1, LONGEST_SIDE / Math.max(size.width, size.height));
  const [width, height] = [size.width * scale, size.height * scale];
  // The page has exactly the size of the scaled picture, and a square one counts as landscape.
  return writePdf([{ picture, width, height }], { unit: 'px', format: [width, height], isLandscape: width >= height });
}

function showPreflight({ publish_status, ready, issues = [] }: HtmlBiPreflight, t: TFunction<'pages/htmlBi'>) {
  // A status that is given wins; `ready` decides only where there is none.
  const status = publish_status || (ready ? 'ready' : 'blocked');
  // A status other than "ready" or "warning" reads as blocked, so that the key names a known text.
  const result = t(`preflight.${status === 'ready' || status === 'warning' ? status : 'blocked'}`);
  // A warning has a title of its own but shares the text below it with a blocked page.
  feedback?.modal.info({
    width: 620,
    title: t('preflight.title', { result }),
    content: (
      <>
        <p>{t(status === 'ready' ? 'preflight.passed' : 'preflight.toDo')}</p>
        {issues.length > 0 ? (
          <ul>
            {issues.map(({ code, message }) => (
              <li key={`${code} ${message}`}>{message}</li>
            ))}
          </ul>
        ) : (
          <p>{t('preflight.nothing')}</p>
        )}
      </>
    ),
  });
}
