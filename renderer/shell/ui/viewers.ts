/**
 * Who shows a report, form or data sheet. Each feature registers its viewers in its `routes.tsx`:
 *
 *   registerViewer('spreadsheet', () => import('./viewers/TableShowPage'));    // the module's default export
 *
 * and pages show reports of any kind with `Viewer`.
 */
import type { ComponentType, Ref } from 'react';
import type { Id } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';

export type ViewedKind = 'dashboard' | 'adHoc' | 'spreadsheet' | 'html' | 'form' | 'datasheet';

export type ExportKind = 'picture' | 'pdf' | 'workbook';

export interface ViewerHandle {
  /** Reads the data again. */
  refresh(): void;
  /** Saves what is shown as a file. */
  exportAs?(kind: ExportKind): Promise<void>;
}

export interface ViewerProps {
  id: Id;
  /** A report that was read already. */
  record?: { type: number; name?: string; setting: unknown; watermark?: Id | null };
  /** The portal entry through which it is seen: its rights hold, and a form shows its records. */
  entry?: Id;
  /** One page of an ad-hoc analysis. */
  pageId?: string;
  /** What the report's address asks for: the values of parameters by their names. */
  query?: Readonly<Record<string, string>>;
  permissions?: { export: boolean; print: boolean };
  isPhone?: boolean;
  ref?: Ref<ViewerHandle>;
}

export type LoadViewer = () => Promise<{ default: ComponentType<ViewerProps> }>;

const viewers = new Map<ViewedKind, LoadViewer>();

export function registerViewer(kind: ViewedKind, load: LoadViewer): void {
  viewers.set(kind, load);
}

export const viewerOf = (kind: ViewedKind): LoadViewer | undefined => viewers.get(kind);

const SPREADSHEETS = [20, 21, 22];
const HTML = 30;
const AD_HOC = 'ad_hoc';

/** The kind of a report. Some lists leave `analysis_mode` out: then only its setting tells an ad-hoc analysis. */
export function viewedKind(report: { type: number; analysis_mode?: string; setting?: unknown }): ViewedKind {
  const { type, analysis_mode, setting } = report;
  if (SPREADSHEETS.includes(type)) return 'spreadsheet';
  if (type === HTML) return 'html';
  return (analysis_mode || modeOf(setting)) === AD_HOC ? 'adHoc' : 'dashboard';
}

function modeOf(setting: unknown): unknown {
  if (isRecord(setting)) return setting.analysis_mode;
  if (typeof setting !== 'string' || !setting.includes(AD_HOC)) return undefined;
  try {
    return modeOf(JSON.parse(setting));
  } catch {
    return undefined;
  }
}
