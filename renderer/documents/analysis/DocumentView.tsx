/*
 * Shows a stored analysis document without letting anybody write, by opening a DocumentSurface
 * without plugins in a div. The surface is built anew only when the markup or widgetData changes;
 * new pages or data sets reach it through the workspace ref, followed by followData. Export button
 * and refresh handle look the surface up at the moment of use.
 */
import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import type { WidgetData } from '../../contracts/dashboard';
import type { AdHocDataSet, AdHocPage } from '../../contracts/workspace';
import { biAdHocAnalysisData } from '../../services/datasheet';
import { getShareUID } from '../../shell/core/shareIdentity';
import { markupOf } from './config';
import { DocumentSurface } from './DocumentSurface';
import { ExportButton } from './export/ExportButton';
import { FieldValues } from './fields/FieldValues';

interface DocumentViewProps {
  page: Extract<AdHocPage, { pageKind: 'analysis_document' }>;
  /** All pages of the analysis. */
  pages: readonly AdHocPage[];
  dataSets: readonly AdHocDataSet[];
  /** Brings the rows of the components. */
  widgetData: WidgetData;
  /**
   * Only an export of exactly false hides the button; without permissions it is shown.
   */
  permissions?: { export: boolean };
  ref?: Ref<{ refresh(): void }>;
}

/** An analysis document as its readers see it. */
export default function DocumentView({ page, pages, dataSets, widgetData, permissions, ref }: DocumentViewProps) {
  const stage = useRef<HTMLDivElement>(null);
  const surface = useRef<DocumentSurface>(undefined);
  const workspace = useRef({ pages, dataSets });
  useLayoutEffect(() => {
    // Set before followData, which reads the workspace through this ref. On the first run no
    // surface is open yet, so nothing else happens.
    workspace.current = { pages, dataSets };
    surface.current?.followData();
  }, [pages, dataSets]);

  const markup = markupOf(page.config);
  useEffect(() => {
    const values = new FieldValues(
      (request) => biAdHocAnalysisData(request, getShareUID()),
      () => workspace.current.dataSets,
    );
    const opened = new DocumentSurface(stage.current!, {
      ...{ markup, values, widgetData },
      workspace: () => workspace.current,
    });
    surface.current = opened;
    return () => {
      // Cleared before the surface is destroyed, so that nobody reaches a dead one through the
      // ref.
      surface.current = undefined;
      opened.destroy();
    };
  }, [markup, widgetData]);

  useImperativeHandle(ref, () => ({ refresh: () => surface.current?.refresh() }));
  return (
    <>
      <div className="yqt-document-room">
        <div ref={stage} className="yqt-document-stage" />
      </div>
      {permissions?.export !== false && (
        <ExportButton name={page.name} surface={() => surface.current} className="yqt-viewer-export" />
      )}
    </>
  );
}
