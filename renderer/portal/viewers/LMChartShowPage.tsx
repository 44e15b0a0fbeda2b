import type { ViewerProps } from '../../shell/ui/viewers';
import { LMChartShow } from './LMChartShow';
import { ReportView } from './ReportView';

/** The viewer of dashboards. */
export default function LMChartShowPage({ id, record, ...props }: ViewerProps) {
  if (!record) return <ReportView id={id} {...props} />;
  return <LMChartShow id={id} report={record} {...props} />;
}
