/** Tables that are built step by step, and the processing of data sheets. */
import type { DataAssetTable, DatasheetColumn, Diagnostic, PreviewAnswer, VisualNode } from '../contracts/data';
import type { Id } from '../contracts/widget';
import { pathOf, type RequestOptions, reading, service, YBI_BASE } from '../shell/core/service';

const SHEETS = `${YBI_BASE}/datasheet`;

/** The pages say themselves why a call failed. */
const quiet: RequestOptions = { skipErrorMessage: true };

export type VisualTableRecord = Pick<DataAssetTable, 'name' | 'processing_source' | 'visual_config'> & { folder?: Id };

export const createVisualDataAssetTable = (table: VisualTableRecord) =>
  service.post<{ id: Id }>(`${SHEETS}/visual/`, table, { ...quiet, listedAt: `${SHEETS}/simplelist/` });

export const updateVisualDataAssetTable = ({ id, params }: { id: Id; params: VisualTableRecord }) =>
  service.patch<DataAssetTable>(SHEETS + pathOf`/visual/${id}/`, params, quiet);

export interface StepsPreview extends PreviewAnswer {
  /** What each step that ran yields. */
  schemas?: Record<string, DatasheetColumn[]>;
  diagnostics?: Record<string, Diagnostic[]>;
}

/** Runs the steps up to one, or none of them. */
export const previewVisualSteps = (request: {
  processing_source: Id;
  nodes: VisualNode[];
  until: string | null;
  preview_rows: number;
}) => service.post<StepsPreview>(`${SHEETS}/visual/preview/`, request, { ...quiet, ...reading });

/** The first rows of a sheet as they are before its processing. */
export const getDataAssetProcessingSource = ({ id, rows }: { id: Id; rows: number }) =>
  service.get<PreviewAnswer>(SHEETS + pathOf`/${id}/processing_source/`, { ...quiet, params: { rows } });

export const previewDataAssetProcessing = ({ id, params }: { id: Id; params: object }) =>
  service.post<PreviewAnswer>(SHEETS + pathOf`/${id}/processing_preview/`, params, { ...quiet, ...reading });
