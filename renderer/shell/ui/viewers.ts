/**
 * Who shows a report, form or data sheet. Each feature registers its viewers in its `routes.tsx`:
 *
 *   registerViewer('spreadsheet', () => import('./viewers/TableShowPage'));    // the module's default export
 *
 * and pages show reports of any kind with `Viewer`.
 */
import type { ComponentType, Ref } from 'react';
import type { Id } from '../../contracts/widget';
import type { ReportKind } from '../../kernel/reportKind';

export { reportKind as viewedKind } from '../../kernel/reportKind';

export type ViewedKind = ReportKind | 'form' | 'datasheet';

export type ExportKind = 'picture' | 'pdf' | 'workbook';

export interface ViewerHandle {
  /** Reads the data again. */
  refresh(): void;
  /** Saves what is shown as a file. */
  exportAs?(kind: ExportKind): Promise<void>;
  /** Somebody may have written into it: only he says when it begins anew. */
  isFilledIn?(): boolean;
  /** Asks him, where he has. */
  mayBeginAnew?(): Promise<boolean>;
}

export interface ViewerProps {
  id: Id;
  /** A report that was read already. */
  record?: { type: number; name?: string; setting: unknown; watermark?: Id | null; content_hash?: string };
  /** The server has a newer one than the record, and answers for that alone. */
  onOutdated?(): void;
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
