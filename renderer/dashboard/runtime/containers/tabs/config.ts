/*
 * Turns whatever was saved for a tab container into complete settings, and makes the items for a
 * new one. normalizeBiTabConfig has the list of tabs cleaned first, since the open tab is then
 * looked up among the ids that remain. The record it is given stays unchanged.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { BiTabConfig } from '../../../../contracts/dashboard';
import { isRecord, type PlainRecord, recordOf } from '../../../../kernel/records';

/** The settings of a tab container. The designers read and write them with these too. */

type Appearance = BiTabConfig['appearance'];
type TabItem = BiTabConfig['items'][number];

/**
 * Also the values that normalizeBiTabConfig lets through: one that is missing here is replaced by
 * the fallback, even if the type allows it.
 */
export const BI_TAB_VARIANTS: readonly Appearance['variant'][] = ['underline', 'card', 'pill'];
export const BI_TAB_POSITIONS: readonly Appearance['position'][] = ['top', 'bottom', 'left', 'right'];
export const BI_TAB_ALIGNS: readonly Appearance['align'][] = ['left', 'center', 'right', 'justify'];

/** The colours are those of the widget's theme, and follow it as long as an author leaves them. */
export const DEFAULT_BI_TAB_APPEARANCE: Readonly<Appearance> = {
  position: 'top',
  variant: 'underline',
  align: 'left',
  height: 40,
  sideWidth: 120,
  gap: 8,
  radius: 4,
  indicatorWidth: 2,
  fontSize: 14,
  fontWeight: 500,
  padding: '0 12px',
  defaultColor: 'var(--lm-text-color-primary)',
  activeColor: 'var(--lm-primary-color)',
  activeBackground: 'color-mix(in srgb, var(--lm-primary-color) 12%, transparent)',
  indicatorColor: 'var(--lm-primary-color)',
};

const titleOf = (index: number): string => chartshow.t('yeqianxuhao', { number: index + 1 });

export const createBiTabItem = (index: number): TabItem => ({
  id: `tab-${index + 1}`,
  title: titleOf(index),
  order: index,
});

/**
 * An empty start is normalised like saved settings, so the open tab becomes "tab-1" and the
 * appearance is filled in.
 */
export const createDefaultBiTabConfig = (): BiTabConfig => normalizeBiTabConfig({ items: [createBiTabItem(0)] });

const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

const oneOf = <Value>(allowed: readonly Value[], value: unknown, fallback: Value): Value =>
  allowed.includes(value as Value) ? (value as Value) : fallback;

/** Saved settings in full: each tab has an id of its own, and there is at least one. What else a record has stays. */
export function normalizeBiTabConfig(value: unknown): BiTabConfig {
  const record = recordOf(value);
  const items = itemsOf(record.items);
  const wanted = textOf(record.defaultActiveId);
  // Saved settings win one by one: a record with only a height of 60 keeps that and takes the rest
  // from the defaults.
  const appearance = { ...DEFAULT_BI_TAB_APPEARANCE, ...(isRecord(record.appearance) && record.appearance) };
  const { variant, position, align } = appearance;
  return {
    ...record,
    defaultActiveId: items.some(({ id }) => id === wanted) ? wanted : items[0]!.id,
    items,
    appearance: {
      ...appearance,
      variant: oneOf(BI_TAB_VARIANTS, variant, 'underline'),
      position: oneOf(BI_TAB_POSITIONS, position, 'top'),
      align: oneOf(BI_TAB_ALIGNS, align, 'left'),
    },
  };
}

function itemsOf(list: unknown): TabItem[] {
  const byId = new Map<string, PlainRecord>();
  for (const [index, given] of (Array.isArray(list) ? list : []).entries()) {
    const item = recordOf(given);
    const id = textOf(item.id).trim();
    // The first tab with an id wins; later ones and those with a blank id are dropped. A missing
    // title is numbered by the place in the given list: from ids "a", " a ", "" and "b", the
    // untitled "b" gets number 4.
    if (id && !byId.has(id)) byId.set(id, { ...item, id, title: textOf(item.title) || titleOf(index) });
  }
  // Order is counted anew after the dropping, so it has no gaps; a saved order is overwritten.
  const items = [...byId.values()].map((item, order) => ({ ...item, order }) as TabItem);
  // The caller takes the first item without a check, so the list must never be empty.
  return items.length > 0 ? items : [createBiTabItem(0)];
}
