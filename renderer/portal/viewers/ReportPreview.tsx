import { useEffect, useMemo, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import type { ReportRecord } from '../../services/bi';
import { addressQuery } from '../../shell/core/addressQuery';
import { isOnPhone } from '../../shell/core/mobileRuntime';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { type ViewedKind, type ViewerHandle, viewedKind } from '../../shell/ui/viewers';
import { listen } from '../../widgets/base/events';
import { useReportRights } from '../reportRights';
import { ReportView } from './ReportView';

/** The report that the page's address names, and the values that it brings along. */
export function useAddressedReport() {
  const { search } = useLocation();
  return useMemo(() => {
    const { id = '', ...query } = Object.fromEntries(addressQuery({ search: location.search, hash: search }));
    return { id, query };
  }, [search]);
}

/** One report in a window of its own. */
export default function ReportPreview() {
  const { id, query } = useAddressedReport();
  const { mayDo } = useReportRights();
  const [kind, setKind] = useState<ViewedKind>();
  const [revision, setRevision] = useState(0);
  const viewer = useRef<ViewerHandle>(null);
  const isAuthor = kind !== undefined && mayDo('edit', kind);
  // Its author comes back from the designer, which may have saved meanwhile. Readers keep what they were looking at.
  useEffect(() => {
    if (!isAuthor) return undefined;
    return listen(window, 'focus', () => {
      if (!viewer.current?.isFilledIn?.()) setRevision((last) => last + 1);
    });
  }, [isAuthor]);
  if (!id) return <ResultPage status={404} />;
  const onRead = (report: ReportRecord) => setKind(viewedKind(report));
  const place = { query, isPhone: isOnPhone(), isPage: true };
  return <ReportView ref={viewer} id={id} {...place} revision={revision} onRead={onRead} />;
}
