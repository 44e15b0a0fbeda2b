import { useEffect, useMemo, useState } from 'react';
import { useLocation } from 'react-router';
import { addressQuery } from '../../shell/core/addressQuery';
import { ResultPage } from '../../shell/core/pages/ResultPage';
import { type ViewedKind, viewedKind } from '../../shell/ui/viewers';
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
  const isAuthor = kind !== undefined && mayDo('edit', kind);
  // Its author comes back from the designer, which may have saved meanwhile. Readers keep what they were looking at.
  useEffect(() => (isAuthor ? listen(window, 'focus', () => setRevision((last) => last + 1)) : undefined), [isAuthor]);
  if (!id) return <ResultPage status={404} />;
  return (
    <ReportView id={id} query={query} revision={revision} isPage onRead={(report) => setKind(viewedKind(report))} />
  );
}
