import { isLegacyMeasurePlaceholder } from '../../../charts/core/options/seriesColours';
import { deepCopy, isGiven, type PlainRecord, recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { formOf } from '../../records/schema/kinds';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { fieldOptions } from '../controls/KitControl';
import { layOut } from '../layOut';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { type NamedSeries, seriesIn } from './names';

/** The settings of one series: its name, the measure that it shows, and a member for each of the group. */
type Entry = PlainRecord & { name?: unknown; uuid?: string };

/** The values of a group of settings by their keys, with those that depend on others. */
export const sortData = (group: readonly SchemaItem[]): PlainRecord =>
  Object.assign(
    {},
    ...group.flatMap(({ key, default: value, children = [] }) => [
      key === undefined ? {} : { [key]: value },
      sortData(children),
    ]),
  );

/** The same group with the values of one entry. */
function fill(group: readonly SchemaItem[], entry: PlainRecord): SchemaItem[] {
  return group.map((item) => ({
    ...item,
    ...(item.key !== undefined && item.key in entry && { default: entry[item.key] }),
    ...(item.children && { children: fill(item.children, entry) }),
  }));
}

const NAME = `${cssPrefix}-seriesLabel`;

/** Settings of which each series has its own. */
export class seriesLabel extends PropertyControl<Entry[]> {
  readonly el = h('div', NAME).el;
  override readonly isWide = true;
  private readonly select: LmSelect<string>;
  private readonly area = h('div', `${NAME}_settings`);
  private readonly group: readonly SchemaItem[];
  private entries: Entry[];
  private form?: Form;
  private current?: string;

  constructor(
    private readonly item: SchemaItem,
    private readonly context: PanelContext,
  ) {
    const { key = '' } = item;
    super({ key, default: recordsIn(item.default) });
    this.group = formOf(item);
    this.entries = recordsIn(item.default);
    this.select = new LmSelect<string>(this.el, {
      ...fieldOptions(item),
      placeholder: t('xuanzexilie'),
      onDropdownVisibleChange: (isOpen) => {
        if (isOpen && !item.target) this.offer();
      },
      onChange: (name) => {
        if (name) this.choose(name);
      },
    });
    this.el.append(this.area.el);
    this.restore();
  }

  getValue(): Entry[] {
    return this.entries;
  }

  setValue(entries: Entry[] | undefined): void {
    this.entries = recordsIn(entries);
    this.restore();
  }

  destroy(): void {
    this.form?.destroy();
    this.select.destroy();
    this.el.remove();
  }

  private offer(): NamedSeries[] {
    const series = seriesIn(this.context);
    this.select.setOptions(series.map(({ name }) => ({ value: name, label: name })));
    return series;
  }

  /** The series that was edited last, as far as it is still there. */
  private restore(): void {
    const series = this.offer();
    // A measure that is bound a second time has another name from then on.
    this.entries = this.entries.map((entry) => {
      const renamed = entry.uuid && series.find(({ uuid }) => uuid === entry.uuid);
      return renamed && renamed.name !== entry.name ? { ...entry, name: renamed.name } : entry;
    });
    const known = this.entries.filter((entry) => series.some(({ name }) => name === String(entry.name)));
    const last = known.find(({ name }) => name === this.current) ?? known.at(-1);
    this.show(last && String(last.name));
  }

  private choose(name: string): void {
    if (!this.entryOf(name)) {
      const series = seriesIn(this.context);
      const place = series.findIndex((one) => one.name === name);
      const uuid = series[place]?.uuid;
      // Entries from before there were fields go by their places.
      const placed = this.entries[place];
      const drawn = isLegacyMeasurePlaceholder(placed?.name) ? placed : {};
      this.report([...this.entries, { ...deepCopy(sortData(this.group)), ...drawn, name, ...(uuid && { uuid }) }]);
    }
    this.show(name);
  }

  private show(name: string | undefined): void {
    this.current = name;
    this.select.setValue(name);
    this.form?.destroy();
    this.form = undefined;
    this.area.el.replaceChildren();
    if (name === undefined) {
      this.area.child(h('div', `${NAME}_hint`).innerText(t('xianxuanzexilie')));
      return;
    }
    const items = fill(deepCopy(this.group), this.entryOf(name) ?? {});
    const disabled = this.item.disabled;
    this.form = layOut(disabled ? items.map((item) => ({ ...item, disabled })) : items, this.context, (changed) => {
      const own = this.entryOf(name);
      // Another series may have its place once a filter changes their order.
      const { seriesIndex: _place, ...kept } = own ?? {};
      const next = { ...kept, name, [changed.key!]: changed.default };
      // What else names the series counted after this one, and would now come before it.
      const others = this.entries.filter((entry) => entry === own || String(entry.name) !== name);
      this.report(own ? others.map((entry) => (entry === own ? next : entry)) : [...others, next]);
    });
    this.area.child(this.form.el);
  }

  /** What is said of the place of a series comes first, as in the chart. */
  private entryOf(name: string): Entry | undefined {
    const place = seriesIn(this.context).findIndex((series) => series.name === name);
    const isPlaced = ({ seriesIndex }: Entry) => isGiven(seriesIndex) && Number(seriesIndex) === place;
    return this.entries.find(isPlaced) ?? this.entries.find((entry) => String(entry.name) === name);
  }

  private report(entries: Entry[]): void {
    this.entries = entries;
    this.trigger('config_update', { key: this.option.key, value: entries });
  }
}
