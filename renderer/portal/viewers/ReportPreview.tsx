import { useMemo } from 'react';
import { useLocation } from 'react-router';
import { addressQuery } from '../../shell/core/addressQuery';
import { ResultPage } from '../../shell/core/pages/ResultPage';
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
  if (!id) return <ResultPage status={404} />;
  return <ReportView id={id} query={query} isPage />;
}
