import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { deepCopy } from '../../../kernel/records';
import { GROUND } from '../appearance';
import { isAlike } from './collect';
import { Edits, settingsIn } from './Edits';
import { itemsOf } from './echo';
import { echoSettings, type PanelSurroundings, type PanelTab, storeSettings } from './store';

export interface OpenSettings<Item extends SchemaBlock> {
  /** What the panel shows. Its controls write into `default`. */
  items: Item[];
  /** The record with what its author has touched. All else is, and looks, as it was. */
  store(chart: ChartOptionV2): ChartOptionV2;
}

const isGround = ({ key = '' }: SchemaBlock) => GROUND.includes(key) || key === 'subStyle';

/** Opens one tab of the settings of a widget for its author. */
export function openSettings<Item extends SchemaBlock>(
  schema: readonly Item[],
  chart: ChartOptionV2,
  tab: PanelTab,
  surroundings: PanelSurroundings = {},
): OpenSettings<Item> {
  const { theme } = surroundings;
  const fill = (record: ChartOptionV2) => echoSettings(deepCopy([...schema]), record, tab, surroundings) as Item[];
  const items = fill(chart);
  const edits = new Edits(items);

  function store(current: ChartOptionV2): ChartOptionV2 {
    const touched = new Set(edits.touched);
    if (touched.size === 0) return current;
    // Refresh and carousel are one record each.
    const isTouched = (section: SchemaBlock) => itemsOf([section]).some((item) => touched.has(item));
    if (tab === 'dynamic') return storeSettings(current, tab, items.filter(isTouched));

    const { told } = edits;
    // What lies behind a part of a frame belongs together: a colour below a picture needs that picture.
    const tellGround = (item: SchemaBlock) => {
      const section = isGround(item) ? items.find((one) => itemsOf([one]).includes(item)) : undefined;
      for (const one of itemsOf(section?.children)) if (isGround(one)) edits.tell(one, told);
    };
    if (theme) touched.forEach(tellGround);
    for (;;) {
      const known = told.size;
      const next = storeSettings(current, tab, edits.schemaOf(told), theme);
      // Some settings say something else, or nothing, beside new ones: they are stored as they were seen.
      for (const [place, again] of settingsIn(fill(next)).entries()) {
        const item = edits.all[place]!;
        if (isAlike(item.default, again.default)) continue;
        if (told.has(item)) tellGround(item);
        else edits.tell(item, told);
      }
      if (told.size === known) return next;
    }
  }
  return { items, store };
}
