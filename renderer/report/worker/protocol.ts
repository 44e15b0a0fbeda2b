import type { RawData, ReportV2Config } from '../../contracts/reportTemplate';
import type { SheetRecord } from '../../contracts/sheet';

/** What the page and the report worker tell each other. */

export const EXPAND = 'processReportToSpreadData';

export interface WorkerRequest {
  type: 'start';
  /** "job_1", "job_2", … */
  id: string;
  payload: {
    action: string;
    config: ReportV2Config;
    rawData: RawData;
    params: Record<string, unknown>;
    metadata?: Record<string, unknown>;
  };
}

export type WorkerReply =
  | { type: 'progress'; id: string; payload: { phase: number; total: number; message: string } }
  | { type: 'result'; id: string; payload: (SheetRecord | PackedSheet)[] }
  | { type: 'error'; id: string; payload: { message: string } };

/**
 * A sheet whose rows are described: plain data, whose typed arrays are transferred. The page makes the row provider from
 * it.
 */
export type PackedSheet = Omit<SheetRecord, 'rowProvider'> & { packedRows: PackedRows };

export interface PackedRows {
  rowCount: number;
  colCount: number;
  [part: string]: unknown;
}
