/*
 * Shows a spreadsheet report with its watermark, or leaves the work to ReportView when no record
 * is given. The sheet and the watermark share the `layer` ref, through which the sheet looks up
 * the watermark's svg at the moment it needs it.
 */
import { useRef } from 'react';
import type { ViewerProps } from '../../shell/ui/viewers';
import { NWatermark } from '../../shell/ui/watermark/NWatermark';
import { ReportView } from './ReportView';
import { TableShow } from './TableShow';
import { useWatermark } from './useWatermark';

/** The viewer of spreadsheet reports. */
export default function TableShowPage({ id, record, isPhone: _device, pageId: _page, ...props }: ViewerProps) {
  const watermark = useWatermark(record?.watermark);
  const layer = useRef<HTMLDivElement>(null);
  if (!record) return <ReportView id={id} {...props} />;
  return (
    <div className="yqt-viewer">
      <TableShow id={id} record={record} watermark={layer} {...props} />
      <NWatermark ref={layer} config={watermark} />
    </div>
  );
}
