import { isEqual } from 'lodash';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { DashboardConfig } from '../../../contracts/dashboard';
import { patchPage } from '../../canvas/edits/page';
import { storeDashboardSettings } from '../../records/schema/dashboard';
import type { Edits } from '../../records/schema/Edits';

/** Sizes of the page. Half a number is no size, so they count when nobody types them any more. */
export const isSize = (key: string | undefined): boolean =>
  ['width', 'height', 'singleHeight', 'previewWidth'].includes(key ?? '');

/** The members that the settings of the page edit. */
export const pageParts = ({ canvas, theme, watermark, toolbar, toolbarConfig, appearanceVersion }: DashboardConfig) => [
  ...[canvas, theme, watermark, toolbar, toolbarConfig],
  appearanceVersion,
];

/** The value that a filled schema has for a setting. */
export function valueIn(schema: readonly SchemaBlock[], key: string | undefined): unknown {
  for (const block of schema) {
    if (block.key === key && block.widget !== undefined) return block.default;
    const below = valueIn(block.children ?? [], key);
    if (below !== undefined) return below;
  }
  return undefined;
}

/** The record with what its author has touched. Guides that the page no longer reaches go. */
export function storePage(config: DashboardConfig, edits: Edits): DashboardConfig {
  const next = patchPage(storeDashboardSettings(config, edits.schemaOf()), {});
  return isEqual(pageParts(next), pageParts(config)) ? config : next;
}
