/*
 * Shows a report record as a dashboard with its watermark over the canvas, or leaves reading the
 * record to ReportView when only an id was given.
 */
import type { ViewerProps } from '../../shell/ui/viewers';
import { NWatermark } from '../../shell/ui/watermark/NWatermark';
import { LMChartShow } from './LMChartShow';
import { ReportView } from './ReportView';
import { useWatermark } from './useWatermark';

/** The viewer of dashboards. */
export default function LMChartShowPage({ id, record, ...props }: ViewerProps) {
  // Stands above the early return because hooks must run in the same order on every render.
  const watermark = useWatermark(record?.watermark);
  if (!record) return <ReportView id={id} {...props} />;
  return (
    <LMChartShow id={id} report={record} {...props}>
      {watermark.watermarkEnabled && <NWatermark config={watermark} />}
    </LMChartShow>
  );
}
