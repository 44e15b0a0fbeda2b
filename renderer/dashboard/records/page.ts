import type { CanvasRecord, PageSettings } from '../../contracts/dashboard';
import type { Json } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';

/** What a running dashboard keeps as parts of its own, and what it is constructed from. */
const PARTS = new Set([
  ...['version', 'appearanceVersion', 'visualTheme', 'canvas', 'layout', 'charts', 'relations', 'watermark', 'data'],
  ...['reportData', 'options', 'reportConfig', 'child', 'watermarkData', 'toolbarConfig'],
]);

/** What a record says of the page around the widgets. */
export function pageOf(record: Json): PageSettings {
  const page = Object.fromEntries(Object.entries(record).filter(([key]) => !PARTS.has(key)));
  // Some records have an empty toolbar under the older name.
  const toolbar = [record.toolbarConfig, record.toolbar].find((one) => isRecord(one) && Object.keys(one).length > 0);
  const saysToolbar = 'toolbar' in record || 'toolbarConfig' in record;
  return { ...page, ...(saysToolbar && { toolbar: toolbar as PageSettings['toolbar'] }) };
}

/** The colour or gradient of a page. Records keep a gradient that is switched off, and empty texts, before the colour. */
export function groundOf(style: CanvasRecord['style']): unknown {
  const isChosen = (ground: unknown) => Boolean(ground) && !(isRecord(ground) && ground.show === false);
  return [style?.background, style?.backgroundColor].find(isChosen);
}
