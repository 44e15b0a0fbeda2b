/*
 * Offers a few choices as pictures in a radio group and reports the chosen value as
 * `config_update`. The base class holds the group and matches stored values to tiles; its two
 * subclasses only prepare the tiles, one from icons and one from miniature tables. Values from
 * outside go through `setValue`, which the base constructor also calls for the default.
 */
import { isRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { icon } from '../../../widgets/base/icons';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import { isAlike } from '../choices';
import type { SchemaItem } from '../contracts';
import { ALIGN_ICONS } from '../icons';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix } from '../toolkit';

interface Tile {
  value: unknown;
  name: string;
  picture: Element;
}

/** One choice of a few that are shown as pictures. */
class Tiles extends PropertyControl<unknown> {
  readonly el = h('div', `${cssPrefix}-tiles`).el;
  private readonly group: LmRadioGroup<unknown>;

  constructor(
    item: SchemaItem,
    private readonly tiles: readonly Tile[],
  ) {
    const { key = '', title, disabled } = item;
    super({ key, default: item.default });
    this.group = new LmRadioGroup<unknown>(this.el, {
      label: title,
      disabled: Boolean(disabled),
      optionType: 'button',
      size: 'small',
      options: tiles.map(({ value, name, picture }) => {
        // The picture has no text of its own, so the name is given as a tooltip and as the label
        // that screen readers announce.
        const tile = h('span', `${cssPrefix}-tile`).attr({ role: 'img', title: name, 'aria-label': name });
        return { value, label: tile.child(picture).el };
      }),
      onChange: (value) => this.trigger('config_update', { key, value }),
    });
    // Runs a subclass's override before that subclass's own fields exist. An override of
    // `setValue` may therefore use module constants and fields of this class, but no fields that
    // the subclass declares.
    this.setValue(item.default);
  }

  getValue(): unknown {
    return this.group.getValue();
  }

  setValue(value: unknown): void {
    // Selects the tile's own value rather than the given one, as the two may be alike without
    // being identical. Without a matching tile the group receives undefined.
    this.group.setValue(this.tiles.find((tile) => isAlike(tile.value, value))?.value);
  }

  destroy(): void {
    this.group.destroy();
    this.el.remove();
  }
}

/** A row of icons, such as the ways in which a text can stand. */
export class IconSelect extends Tiles {
  constructor(item: SchemaItem) {
    const tiles = (item.option ?? []).map(({ name, value }) => ({
      value,
      name,
      picture: getIcon(value) ?? h('span').innerText(name).el,
    }));
    super(item, tiles);
  }
}

/**
 * `hasOwn` keeps inherited names such as `toString` from passing as icons. For an unknown value
 * the result is undefined, and `IconSelect` then shows the name as text.
 */
const getIcon = (value: unknown) =>
  Object.hasOwn(ALIGN_ICONS, String(value)) ? icon(ALIGN_ICONS[value as keyof typeof ALIGN_ICONS]) : undefined;

export const STYLE_OPTIONS: readonly number[] = [1, 2, 3];

/** The rows of a preset: in the theme's colour, tinted with it, or plain. */
const ROWS: Readonly<Record<number, readonly string[]>> = {
  1: ['primary', 'tinted', 'plain'],
  2: ['primary', 'plain', 'plain'],
  3: ['plain', 'plain', 'plain'],
};

/** A small table that wears a preset. */
export function createTablePreview(preset: number): HTMLElement {
  const name = `${cssPrefix}-miniature`;
  // A preset without an entry in `ROWS` gives a table with no rows. Preset 2 gives three rows of
  // three cells, the first in the `primary` look and the others `plain`.
  const rows = (ROWS[preset] ?? []).map((look) =>
    h('span', `${name}_row ${name}_${look}`).children(h('i'), h('i'), h('i')),
  );
  return h('span', name).children(...rows).el;
}

/**
 * Accepts a preset stored bare, such as `2`, or inside a record, such as `{ value: 2 }`.
 */
const presetOf = (value: unknown): unknown => (isRecord(value) ? value.value : value);

/** One of the presets of tables. */
export class TableStyle extends Tiles {
  constructor(item: SchemaItem) {
    // The text `'2'` becomes 2 here. A missing default becomes NaN, which is in no list, so the
    // control starts with preset 1.
    const preset = Number(presetOf(item.default));
    const tiles = STYLE_OPTIONS.map((value) => ({ value, name: `Style ${value}`, picture: createTablePreview(value) }));
    super({ ...item, default: STYLE_OPTIONS.includes(preset) ? preset : 1 }, tiles);
  }

  /** What is no preset changes nothing. */
  override setValue(value: unknown): void {
    const preset = Number(presetOf(value));
    if (STYLE_OPTIONS.includes(preset)) super.setValue(preset);
  }
}
