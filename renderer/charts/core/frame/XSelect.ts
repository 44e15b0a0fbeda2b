/*
 * Keeps a row of dependent selects above a chart and reports what is chosen in them. New settings
 * or data pass through #fill, which lists the values in force, makes new selects if the fields
 * differ, and then has link fill them from left to right. Each select is filled from the rows that
 * the choices before it leave, so a change refills those behind it before the widget hears of it.
 * The selects, the fields and the values are parallel lists: one position means the same field in
 * all three.
 */
import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { mergeRecords } from '../../../kernel/records';
import { scrollSideways } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { Select, type SelectItem } from '../../../widgets/dashboard-select/Select';
import type { BoundField, ContainerSettings, SelectorValue, TextStyle } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { cssPrefix } from '../base/cssPrefix';
import { getColumnName } from '../base/texts';
import type { DataHandler } from '../data/DataHandler';
import { filter_by_selector, offeredValue, SELECTALLVALUE } from '../data/selectors';
import { resolveFontStyleForDom } from '../theme/domStyles';
import { resolveContainerColor } from '../theme/resolveColor';
import { normalizeBackgroundImageValue } from './backgrounds';
import { backgroundText, cssLength, getImageStyle } from './cssValues';
import type { FrameHost } from './host';

/** How the bar looks. */
interface SelectorStyle {
  show: unknown;
  /** The widths of the selects: 1 equal, 2 by `proportion`, 3 in pixels by `absolute`. */
  method: unknown;
  proportion?: string;
  absolute?: string;
  spacing: string;
  height: string;
  borderWidth?: string;
  borderColor?: unknown;
  color?: unknown;
  selectorTextStyle?: TextStyle;
  background?: unknown;
  backgroundColor?: unknown;
  backgroundImage?: unknown;
  backgroundStyle?: unknown;
}

/**
 * Stands in for what a widget's selectorStyle leaves out. The "auto" colours are resolved only
 * when the bar is styled.
 */
const DEFAULT_STYLE: SelectorStyle = {
  show: true,
  method: 1,
  spacing: '8px',
  height: '32px',
  borderWidth: '1px',
  borderColor: { mode: 'auto' },
  color: { mode: 'auto' },
};

/**
 * Used where the selects share the width of the bar, not where their widths are given in pixels.
 */
const LEAST_WIDTH = '64px';

interface SelectorBarChange {
  selectors?: BoundField[];
  dataHandler?: DataHandler;
  container?: ContainerSettings;
}

/** The distinct values with the texts that stand for them. */
function offersOf(raw: readonly unknown[], shown: readonly unknown[], field: BoundField): SelectItem[] {
  // The first text met for a value stays, and the values keep the order in which they first
  // appear. If offeredValue leaves the cells as they are, raw 1, 2, 1 with the texts One, Two, Uno
  // gives One for 1 and Two for 2. Both columns must match row by row.
  const names = new Map<unknown, string>();
  raw.forEach((cell, row) => {
    const value = offeredValue(field, cell);
    if (!names.has(value)) names.set(value, String(shown[row] ?? ''));
  });
  return Array.from(names, ([value, name]) => ({ name, value }));
}

/**
 * The bar of selects above a drawing, one for each selector field. Each offers the values that the choices before it
 * leave.
 */
export class XSelect {
  readonly el: ElementWrapper = h('div', `${cssPrefix}-chart_select`).hide();
  selects: Select[] = [];
  /** The values in force, in the order of the selects. */
  selectDict: SelectorValue[] = [];
  /** What each select offers, by the id of its field. */
  selectList: Record<string, unknown[]> = {};
  selectConfig: SelectorStyle;
  /** The fields for which the selects were made. */
  #fields = '[]';

  constructor(
    readonly $parent: FrameHost,
    readonly rootEl: ElementWrapper,
    public selectors: BoundField[],
    public dataHandler: DataHandler,
    public container: ContainerSettings,
  ) {
    this.selectConfig = mergeRecords(DEFAULT_STYLE, container.selectorStyle ?? {});
    rootEl.child(this.el.on('wheel', scrollSideways));
    this.#fill([]);
  }

  /** Shows the given values in new selects. */
  update(change: SelectorBarChange, values: readonly SelectorValue[] = []): void {
    if (Object.keys(change).length === 0) return;
    // Replaces the public fields of the same names, which #fill reads below.
    Object.assign(this, change);
    if (change.container) {
      const { selectorStyle } = change.container;
      // A given style is laid over the present one, so what it doesn't name stays; a container
      // without a style brings the defaults back.
      this.selectConfig = mergeRecords(selectorStyle ? this.selectConfig : DEFAULT_STYLE, selectorStyle ?? {});
    }
    // Values that the caller doesn't pass are not taken over from the former selectDict.
    this.#fill(values);
    this.$parent.updateControl();
  }

  /**
   * Hands out the list itself, not a copy: #offer and #choose write into its entries, and #fill
   * puts a new list in its place.
   */
  getValue(): SelectorValue[] {
    return this.selectDict;
  }

  /** Shows a value in the select of its field. */
  setValue({ name, value }: Pick<SelectorValue, 'name' | 'value'>): void {
    // Changes only what the select shows; selectDict stays as it is. A name without a select does
    // nothing.
    this.selects.find((select) => select.attr('name') === name)?.setValue(value);
  }

  /** Lets the selects behind a position offer what the choices before them leave. */
  link(position: number, values: readonly SelectorValue[] = this.selectDict): void {
    // The order matters: #offer may replace a value, and the next select is filtered by the
    // replacement. A position of -1 covers all selects.
    for (let next = position + 1; next < values.length; next++) this.#offer(next, values);
  }

  /** The rows of the shown frame that hold the chosen values. */
  query(values: readonly SelectorValue[], formatDf: DataFrame, df: DataFrame = formatDf): DataFrame {
    // Nothing chosen means nothing filtered, which is the case for the first select of the bar.
    if (values.length === 0) return formatDf;
    return filter_by_selector({ df, selector: values, formatDf, dataHandler: this.dataHandler });
  }

  show(): void {
    this.el.css('display', 'flex');
  }

  hide(): void {
    this.el.hide();
  }

  resize(): void {
    this.setStyle();
  }

  /**
   * Colours are resolved while the theme of this widget is in force, so all styling goes through
   * this method.
   */
  setStyle(): void {
    this.$parent._withThemeTokenContext(() => this.#style());
  }

  #style(): void {
    const { show, height, borderWidth, borderColor, color, selectorTextStyle, background } = this.selectConfig;
    const border = `${cssLength(borderWidth)} solid ${resolveContainerColor(borderColor, 'border')}`;
    const textColour = resolveContainerColor(color, 'text');
    const text = resolveFontStyleForDom(selectorTextStyle);
    const size = cssLength(height);
    for (const select of this.selects) {
      select.setStyle({ border, backgroundColor: '#ffffff00', height: size, lineHeight: size, color: textColour });
      // Empty font entries are left out, as they would wipe the colour set in the call before.
      select.setStyle(Object.fromEntries(Object.entries(text).filter(([, value]) => value)));
    }
    const placed = this.#place().map(({ el }) => el.el);
    // Inserting the elements again would take the focus from a select in use, so they are replaced
    // only when the bar doesn't hold them yet.
    const isPlaced =
      placed.length === this.el.el.childElementCount && placed.every((one) => one.parentNode === this.el.el);
    if (!isPlaced) this.el.el.replaceChildren(...placed);
    if (this.selects.length > 0 && show) this.show();
    else this.hide();

    const ground = backgroundText(background);
    const picture = normalizeBackgroundImageValue(this.selectConfig.backgroundImage);
    // The background shorthand resets colour and picture, so it is set first and those two follow
    // in calls of their own.
    this.el.css({ width: '100%', height: size, color: textColour, background: ground });
    if (!ground) this.el.css({ backgroundColor: resolveContainerColor(this.selectConfig.backgroundColor, 'bg') });
    if (picture) this.el.css({ backgroundImage: picture, ...getImageStyle(this.selectConfig.backgroundStyle) });
  }

  destroy(): void {
    for (const select of this.selects) select.destroy();
    this.selects = [];
  }

  /** The selects that stand in the bar, each with its width. */
  #place(): Select[] {
    const { method, proportion, absolute, spacing } = this.selectConfig;
    const all = this.selects;
    const shown = all.filter((select) => Number(select.isShow()));
    // The part of the gaps that each select gives up. Four selects with 8px between them have 3 *
    // 8 = 24px of gaps, so each is 6px narrower: calc(25.00% - 6px).
    const taken = ((shown.length - 1) * (Number.parseFloat(spacing) || 0)) / shown.length;
    const percent = (share: number) => `calc(${(share * 100).toFixed(2)}% - ${taken}px)`;
    const numbers = (text = '') =>
      text
        .split(',')
        .filter((part) => part.trim())
        .map(Number);

    let widthOf: (select: Select) => string;
    const shares = numbers(proportion);
    if (Number(method) === 3) {
      const widths = numbers(absolute);
      // Looked up by the place among all selects, so that hiding one doesn't shift the widths of
      // the others. A missing width becomes 100px.
      widthOf = (select) => `${widths[all.indexOf(select)] ?? 100}px`;
    } else if (Number(method) === 2 && shares.length >= all.length) {
      // Reached only when there is a share for each select; with fewer, the widths are equal. The
      // shares 2,1,1 for three selects add up to 4, so the first gets 50.00% less its part of the
      // gaps.
      const total = shares.slice(0, all.length).reduce((sum, share) => sum + share, 0);
      widthOf = (select) => percent(shares[all.indexOf(select)]! / total);
    } else if ([1, 2].includes(Number(method))) widthOf = () => percent(1 / shown.length);
    else return [];

    for (const select of shown) {
      const marginRight = select === shown.at(-1) ? '' : cssLength(spacing);
      // Many selects in a narrow widget are scrolled.
      select.el.css({ width: widthOf(select), minWidth: Number(method) === 3 ? '' : LEAST_WIDTH, marginRight });
    }
    return shown;
  }

  #fill(given: readonly SelectorValue[]): void {
    // Without this frame there is nothing to offer: no selects are made, and #style hides the bar.
    const selectors = this.dataHandler.selectFormatDf ? this.selectors : [];
    this.selectDict = selectors.map(({ name, type, uuid }) => {
      // A given value without a uuid is matched by its name alone; with one, both must agree.
      const value = given.find((one) => (one.uuid ?? uuid) === uuid && one.name === name)?.value ?? '';
      return { name, type, uuid, value };
    });
    // A refresh must not close the select that a user has open.
    const fields = JSON.stringify(selectors.map(({ uuid, name, format }) => [uuid, name, format]));
    if (fields !== this.#fields) this.#createSelects(selectors);
    this.#fields = fields;
    // Needs the selects and selectDict from above, since #offer passes over a position that lacks
    // either.
    this.link(-1);
    this.setStyle();
  }

  #createSelects(selectors: readonly BoundField[]): void {
    this.destroy();
    this.selectList = {};
    this.selects = selectors.map((field) => {
      const select = new Select({}, [], this);
      // The format of the field is spread last, so that an allName of its own replaces the
      // translated one.
      select.setFormatConfig({ allName: chartshow.t('quanbu'), ...field.format?.selectorFormat });
      // The name is what setValue later finds the select by.
      select.attr({ name: field.name, 'data-type': field.type, 'aria-label': getColumnName(field) });
      select.on('change', ({ value }) => this.#choose(this.selects.indexOf(select), value));
      return select;
    });
  }

  /** Fills one select. A value that it can't offer any more gives way to the first one. */
  #offer(position: number, values: readonly SelectorValue[]): void {
    const { selectDf, selectFormatDf } = this.dataHandler;
    const [select, field, own] = [this.selects[position], this.selectors[position], values[position]];
    if (!select || !field || !own || !selectDf || !selectFormatDf) return;
    const chosen = values.slice(0, position);
    // Both frames are filtered by the values of selectDf, so that the raw and the shown column
    // stay in step for offersOf.
    const columnOf = (df: DataFrame) => this.query(chosen, df, selectDf).column(field.uuid)?.$data ?? [];
    const offers = offersOf(columnOf(selectDf), columnOf(selectFormatDf), field);
    const all = { name: select.getFormatAllName(), value: SELECTALLVALUE };
    const hasAll = Boolean(Number(select.isFormatAllShow()));

    // The value for "all" is kept only if the select has such an entry. Others are compared as
    // text, so a saved "2024" can find the number 2024, and the offered value is what gets stored.
    // With A and B on offer, a former C becomes A; with no offers the value is undefined.
    if (own.value !== SELECTALLVALUE || !hasAll) {
      const wanted = String(offeredValue(field, own.value));
      own.value = (offers.find(({ value }) => String(value) === wanted) ?? offers[0])?.value;
    }
    const items = hasAll ? [all, ...offers] : offers;
    this.selectList[field.uuid] = items.map(({ value }) => value);
    select.update(items);
    select.setValue(own.value);
  }

  #choose(position: number, value: unknown): void {
    const chosen = this.selectDict[position]!;
    chosen.value = value;
    // Comes before the widget is told, so that it receives values the later selects can still
    // offer.
    this.link(position);
    this.$parent.updateBySelector(this.selectDict);
    this.$parent.emitSelectData({ id: this.$parent.id, indexs: [{ name: chosen.name, value }], isKept: true });
  }
}

/** Sets the value of one selector field, as a linked widget asks. @public */
export function setSelector(
  values: readonly SelectorValue[],
  { name, value }: Pick<SelectorValue, 'name' | 'value'>,
  bar: XSelect,
): void {
  // The list belongs to the caller and is changed in place, also by link for the entries behind
  // this one. A name that isn't in it changes nothing.
  const position = values.findIndex((own) => own.name === name);
  if (position < 0) return;
  values[position]!.value = value;
  bar.link(position, values);
  // Needed because link begins behind the position and leaves this select as it was.
  bar.setValue({ name, value });
}
