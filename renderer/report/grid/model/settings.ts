/*
 * Holds the settings and toolbar buttons that a sheet starts from, and tells the reading modes
 * from the others. The default mode, 'design', is not one of them.
 */
import type { SheetToolbarButton } from '../../../contracts/sheet';
import type { SheetSettings } from '../contracts';

/**
 * The view measures 0 by 0 through functions, which records neither save nor bring.
 */
export const defaultSettings: SheetSettings = {
  mode: 'design',
  view: { width: () => 0, height: () => 0 },
  row: { len: 100, height: 25, minHeight: 0 },
  col: { len: 26, width: 100, indexWidth: 40, minWidth: 0 },
  cellPadding: 5,
  showBottombar: true,
  showBottombarMenu: true,
  showEditSheetName: true,
  showPreviewToolbar: true,
  showToolbar: false,
  showSelect: true,
  isNoSelector: false,
  hideRowCol: false,
  showGrid: true,
  showFreeze: true,
  disableFreeze: false,
  renderArrow: true,
  renderFormularText: true,
};

/** Of the types 1 to 7, in order. */
const BUTTONS = [
  ['首页', 'first'],
  ['上一页', 'previous'],
  ['页码', 'page'],
  ['下一页', 'next'],
  ['末页', 'last'],
  ['打印', 'print'],
  ['导出', 'export'],
] as const;

/**
 * Builds new objects on each call, so changing one list leaves others alone. Type and id both
 * count from 1: 'first' gets 1 and 'export' 7.
 */
export const defaultToolbarButtons = (): SheetToolbarButton[] =>
  BUTTONS.map(([text, icon], place) => ({
    type: place + 1,
    id: place + 1,
    show: true,
    showIcon: true,
    showText: true,
    text,
    icon,
    color: '#2c3e50',
  }));

/** Whether a sheet is shown with its rows, to be read or filled in, and not designed. */
export const isForReading = ({ mode }: Pick<SheetSettings, 'mode'>): boolean =>
  ['read', 'edit', 'print'].includes(mode);
