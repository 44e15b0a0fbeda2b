import { isRecord } from '../../../kernel/records';
import { showPanel } from '../panelSettings';
import type { DataProxy } from './DataProxy';

/** Of the tab bar, the toolbar and the preview toolbar, each. */
export const BAR_HEIGHT = 40;

/** What bars and the query panel leave of the view, in pixels of the page. */
export function viewSize({ settings, spreadsheet }: DataProxy): { width: number; height: number } {
  const { view, showBottombar, showToolbar, showPreviewToolbar } = settings;
  const bars = [showBottombar, showToolbar, showPreviewToolbar].filter(Boolean).length;
  const panel = panelSize(spreadsheet);
  return { width: view.width() - panel.width, height: view.height() - bars * BAR_HEIGHT - panel.height };
}

/** A panel above the sheet takes height, one beside it takes width. */
function panelSize(workbook: DataProxy['spreadsheet']): { width: number; height: number } {
  const { isOpen, queryStyle, position } = showPanel(workbook);
  const panel = workbook?.panelParams;
  const size = { width: 0, height: 0 };
  if (!isOpen || String(queryStyle) !== '1' || workbook?.sheetType === 'design' || !isPanel(panel)) return size;
  if (String(position) === '1') size.height = panel.getPanelElHeight();
  if (String(position) === '2') size.width = panel.getPanelElWidth();
  return size;
}

interface Panel {
  getPanelElHeight(): number;
  getPanelElWidth(): number;
}
const isPanel = (panel: unknown): panel is Panel =>
  (isRecord(panel) || panel instanceof Object) && 'getPanelElHeight' in (panel as object);
