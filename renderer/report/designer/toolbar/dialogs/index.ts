import './texts';
import type { CleanHtml } from '../../../../kernel/html/markup';
import type { DesignHost } from '../../contracts';
import { canFilter, openFilter } from '../conditions/filterDialog';
import { ICONS } from '../icons';
import { openLinks } from './links';
import { openTableSettings } from './table';
import { openWarnings } from './warnings';

/** A dialog with a button of its own in the toolbar. */
export interface ToolbarDialog {
  title: string;
  icon: CleanHtml;
  open(host: DesignHost): unknown;
  /** Whether it has anything to do with what is selected. */
  suits?(host: DesignHost): boolean;
}

export const dialogs: readonly ToolbarDialog[] = [
  { title: '表格设置', icon: ICONS.table, open: openTableSettings },
  { title: '数据过滤', icon: ICONS.filter, open: openFilter, suits: canFilter },
  { title: '条件格式', icon: ICONS.warning, open: openWarnings },
  { title: '超级链接', icon: ICONS.link, open: openLinks },
];
