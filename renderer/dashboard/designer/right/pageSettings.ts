import { isEqual } from 'lodash';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { DashboardConfig } from '../../../contracts/dashboard';
import { patchPage } from '../../canvas/edits/page';
import { storeDashboardSettings } from '../../records/schema/dashboard';

/** Sizes of the page. Half a number is no size, so they count when nobody types them any more. */
export const SIZES = ['width', 'height', 'singleHeight', 'previewWidth'] as const;

/** The members that the settings of a page edit. */
export const pageParts = ({ canvas, theme, watermark, toolbar, toolbarConfig, appearanceVersion }: DashboardConfig) => [
  ...[canvas, theme, watermark, toolbar, toolbarConfig],
  appearanceVersion,
];

/** The record with what its author has set. A size that is none leaves the page as large as it was. */
export function storePage(config: DashboardConfig, schema: readonly SchemaBlock[]): DashboardConfig {
  const stored = storeDashboardSettings(config, schema);
  const wrong = SIZES.filter((size) => size in stored.canvas && !(Number(stored.canvas[size]) > 0));
  const canvas = { ...stored.canvas, ...Object.fromEntries(wrong.map((size) => [size, config.canvas[size]])) };
  const next = patchPage({ ...stored, canvas }, {});
  return isEqual(pageParts(next), pageParts(config)) ? config : next;
}
