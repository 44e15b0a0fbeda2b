import type { SheetToolbarButton } from '../../../contracts/sheet';
import type { SheetSettings } from '../contracts';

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

const BUTTON_TEXTS = ['首页', '上一页', '页码', '下一页', '末页', '打印', '导出'];

export const defaultToolbarButtons = (): SheetToolbarButton[] =>
  BUTTON_TEXTS.map((text, place) => ({
    type: place + 1,
    id: place + 1,
    show: true,
    showIcon: true,
    showText: true,
    text,
  }));
