import type { CleanHtml } from '../../../../kernel/html/markup';
import type { DesignHost } from '../../contracts';
import { canFilter, openFilter } from '../conditions/filterDialog';
import { ICONS } from '../icons';

/** A dialog with a button of its own in the toolbar. */
export interface ToolbarDialog {
  title: string;
  icon: CleanHtml;
  open(host: DesignHost): unknown;
  /** Whether it has anything to do with what is selected. */
  suits?(host: DesignHost): boolean;
}

export const dialogs: readonly ToolbarDialog[] = [
  { title: '数据过滤', icon: ICONS.filter, open: openFilter, suits: canFilter },
];

/** The format dialog of each kind of cell, by the name that the toolbar has for it: "数值". */
export const formatDialogs: Readonly<Record<string, (host: DesignHost) => unknown>> = {};
