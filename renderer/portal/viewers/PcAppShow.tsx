import { ResultPage } from '../../shell/core/pages/ResultPage';
import { LinkModeProvider } from './linkMode';
import { useAddressedReport } from './ReportPreview';
import { ReportView } from './ReportView';

/** A report as a page of an application, or as a phone would show it: the address says so in `mode`. */
export default function PcAppShow() {
  const { id, query } = useAddressedReport();
  const { mode, ...values } = query;
  if (!id) return <ResultPage status={404} />;
  return (
    <LinkModeProvider value="application">
      <ReportView id={id} query={values} isPhone={mode === 'app'} isPage />
    </LinkModeProvider>
  );
}
