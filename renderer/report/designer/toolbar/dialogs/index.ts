/*
 * Lists the dialogs of the toolbar as plain data, a title with a function that opens it for a
 * given host. Those with a button of their own are imported right here, while the print dialogs
 * import their module when they are opened. The stylesheet and `./texts` are imported only for
 * their effect.
 */
import './dialogs.css';
import './texts';
import type { CleanHtml } from '../../../../kernel/html/markup';
import type { DesignHost } from '../../contracts';
import { toggleGroupTree } from '../../dialogs/groupTree';
import { openPicture } from '../../dialogs/picture';
import { openWatermark } from '../../dialogs/watermark';
import { openTemplateCentre } from '../../templates/centre';
import { canFilter, openFilter } from '../conditions/filterDialog';
import { ICONS } from '../icons';
import { openLinks } from './links';
import { openPaper } from './paper';
import { openSheetSettings } from './sheet';
import { openTableSettings } from './table';
import { openWarnings } from './warnings';

/**
 * What `open` returns is left unknown, since some openers give a promise and others nothing. A
 * caller should not take the return as a sign that the dialog is done.
 */
interface Opened {
  title: string;
  open(host: DesignHost): unknown;
}

/** A dialog with a button of its own in the toolbar. */
export interface ToolbarDialog extends Opened {
  icon: CleanHtml;
  /** Whether it has anything to do with what is selected. */
  suits?(host: DesignHost): boolean;
}

/**
 * The titles serve as keys too: the page tests look up an entry by its title, so a renamed title
 * must be changed there as well. Only the filter sets `suits`; the other entries put no condition
 * on the selection.
 */
export const dialogs: readonly ToolbarDialog[] = [
  { title: '模板中心', icon: ICONS.templates, open: openTemplateCentre },
  { title: '表格设置', icon: ICONS.table, open: openTableSettings },
  { title: '数据过滤', icon: ICONS.filter, open: openFilter, suits: canFilter },
  { title: '条件格式', icon: ICONS.warning, open: openWarnings },
  { title: '超级链接', icon: ICONS.link, open: openLinks },
  { title: '插入图片', icon: ICONS.picture, open: openPicture },
  { title: '表样设置', icon: ICONS.sheet, open: openSheetSettings },
  { title: '打印设置', icon: ICONS.paper, open: openPaper },
  { title: '水印设置', icon: ICONS.watermark, open: openWatermark },
  { title: '分组管理', icon: ICONS.groups, open: toggleGroupTree },
];

/** The dialogs behind one button, by its menu. They load with their first use. */
export const printDialogs: readonly Opened[] = [
  { title: '按模板打印', open: async (host) => (await import('../../printing/choose')).openPrint(host) },
  { title: '按模板预览', open: async (host) => (await import('../../printing/preview')).openPreview(host) },
  { title: '自定义打印', open: async (host) => (await import('../../printing/custom')).openCustomPrint(host) },
];
