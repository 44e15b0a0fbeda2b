import { ResultPage } from '../../shell/core/pages/ResultPage';
import { useReportRights } from '../reportRights';
import { useAddressedReport } from './ReportPreview';
import { ReportView } from './ReportView';

/** A report as a page of an application, or as a phone would show it: the address says so in `mode`. */
export default function PcAppShow() {
  const { id, query } = useAddressedReport();
  const { permissionsOf } = useReportRights();
  const { mode, ...values } = query;
  if (!id) return <ResultPage status={404} />;
  return <ReportView id={id} query={values} isPhone={mode === 'app'} permissionsOf={permissionsOf} />;
}
