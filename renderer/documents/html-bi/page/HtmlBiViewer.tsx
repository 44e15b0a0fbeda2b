/*
 * Shows a saved page by its id and record, passes the query on as values, and leaves the rest to
 * `HtmlBiRuntime`. When the runtime reports `content_conflict`, the viewer's owner hears through
 * `onOutdated` that its record is outdated; other errors are not passed on.
 */
import { useImperativeHandle, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { getShareUID } from '../../../shell/core/shareIdentity';
import type { ViewerProps } from '../../../shell/ui/viewers';
import { HtmlBiRuntime, type HtmlBiRuntimeHandle } from './HtmlBiRuntime';
import { useLivePage } from './useLivePage';

/** A saved live page, and nothing around it. */
export default function HtmlBiViewer({ id, record, query, onOutdated, ref }: ViewerProps) {
  const { t } = useTranslation('pages/htmlBi');
  const runtime = useRef<HtmlBiRuntimeHandle>(null);
  const { document, resource } = useLivePage(id, record);
  // Looks the runtime up at the time of the call, so a refresh while there is no document does
  // nothing.
  useImperativeHandle(ref, () => ({ refresh: () => runtime.current?.refresh() }));
  if (!document) return <ResultPage status="info" title={t('empty')} subTitle="" showHome={false} />;
  return (
    <HtmlBiRuntime
      ref={runtime}
      document={document}
      resource={resource}
      title={record?.name ?? ''}
      values={query}
      shareToken={getShareUID()}
      onError={({ code }) => code === 'content_conflict' && onOutdated?.()}
    />
  );
}
