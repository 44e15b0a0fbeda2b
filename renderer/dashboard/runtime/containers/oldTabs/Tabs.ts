/*
 * Shows one group of child widgets at a time under a strip of labels and can turn through them on
 * a timer. The options become labels, the dashboard hands over the children, and rendering puts
 * both on the page. Clicks, the carousel and each render all go through one private method, which
 * marks the label, shows the matching children and then lays them out. Children belong to a tab by
 * their label, which has to equal the tab's type.
 */
import './oldTabs.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { CAROUSEL_INTERVAL, type LoopSettings, lunboChart } from '../../../../charts/core/draw/carousel';
import { updateRootStyle } from '../../../../charts/core/frame/root';
import type { ChartConfig } from '../../../../contracts/widget';
import { isRecord, type PlainRecord, recordOf } from '../../../../kernel/records';
import { h } from '../../../../widgets/base/h';
import { upgradeLayout } from '../../../records/upgradeDashboard';
import { freePlace, setBox } from '../../layout/mount';
import { OLD_TABS } from '../../layout/rules';
import { PlainWidget } from '../../PlainWidget';
import { readPeriod, WidgetTimer } from '../../WidgetTimer';
import type { RuntimeWidget, RuntimeWidgets } from '../../widget';
import { TabStrip } from '../tabs/TabStrip';
import { createdLabel, labelsOf, styleLabels, type TabLabel } from './labels';
import { tabsSchema } from './schema';

const partOf = (record: PlainRecord, key: string): PlainRecord => recordOf(record[key]);

/**
 * Reads 200 and 200px alike. What is missing or unreadable gives 0, which the caller replaces.
 */
const sizeOf = (size: unknown): number => Number.parseFloat(String(size)) || 0;

/** The older tabs: they keep their widgets in their own record. */
export class Tabs extends PlainWidget {
  readonly #root = h('div', `${cssPrefix}-tabsDiv`);
  readonly #area = h('div', `${cssPrefix}-tabsDiv_container`);
  readonly #strip = new TabStrip(h('div', `${cssPrefix}-tabsDiv_labels`).el, {
    activeClass: 'active',
    open: (type) => this.#open(type),
  });
  readonly #timer = new WidgetTimer();
  #children: RuntimeWidgets = {};
  #labels: TabLabel[] = [];
  #active = '';
  /** The tab that the carousel showed last, whatever users have opened since. */
  #turned = 0;

  override CLEAR_LOOP = () => this.#timer.stop();

  definition(): void {
    this.describe({
      type: OLD_TABS,
      width: '720px',
      height: '420px',
      jsonConfig: tabsSchema,
      useDynamicTag: true,
    });
  }

  override _transOption({ tabConfig }: ChartConfig): void {
    this.#labels = labelsOf(tabConfig);
    // Keeps the open tab through new options as long as its type is still there. With y open, the
    // labels x and z lead to x.
    if (!this.#labels.some(({ type }) => type === this.#active)) this.#active = this.#labels[0]?.type ?? '';
  }

  /** Takes the widgets that the dashboard has made from its record. */
  getTabsCharts(children: RuntimeWidgets): void {
    this.#children = children;
    // Only places and shows the children; their boxes are set by initView, which the next render
    // reaches.
    this.#area.children(...Object.values(children).map(({ targetEl }) => targetEl.css(freePlace)));
    this.switchLabel(this.#active);
  }

  render(): void {
    const settings = this.option.chartConfig as PlainRecord;
    // Attached once. Later renders work on the same elements, so the children in the area stay
    // where they are.
    if (!this.controlEl.contains(this.#root)) {
      this.controlEl.child(this.#root.children(this.#strip.el, this.#area));
    }
    h(this.#strip.el).is_show(this.#labels.length > 0);
    styleLabels(this.#root, h(this.#strip.el), partOf(settings, 'tabStyle'));
    // These sizes are the room the record was made for, not CSS for the area. initView divides by
    // width and height to stretch the children.
    const { width: _width, height: _height, displayHeight: _shown, ...style } = partOf(settings, 'containerStyle');
    updateRootStyle(this.#area, { style });
    // The labels must be in the strip before one of them is marked.
    this.#strip.setTabs(this.#labels, ({ type }) => type, createdLabel);
    this.#open(this.#active);
    lunboChart(null, null, this.chartOptions, this);
    this.closeLoading();
  }

  override resize(): void {
    this.initView();
  }

  override setLunbo({ interval }: LoopSettings): void {
    this.#timer.start(readPeriod(interval, CAROUSEL_INTERVAL), () => {
      // Asked at each turn because the labels can change while the timer runs; a remainder by 0
      // would give no index.
      if (this.#labels.length === 0) return;
      // Goes on from the carousel's own last tab. If a user opens the third of three after a turn
      // to the first, the next turn still shows the second.
      this.#turned = (this.#turned + 1) % this.#labels.length;
      this.#open(this.#labels[this.#turned]!.type);
    });
  }

  #open(type: string): void {
    this.#active = type;
    this.#strip.mark(type);
    // Has to come before initView, which skips the children that are hidden.
    this.switchLabel(type);
    this.initView();
  }

  /** Shows the widgets of one tab; without tabs all of them. */
  switchLabel(type: string): void {
    for (const child of Object.values(this.#children)) {
      // A child whose label fits no tab stays hidden as long as there are tabs.
      child.targetEl.is_show(this.#labels.length === 0 || labelOf(child) === type);
    }
  }

  /** Lays the shown widgets out as they stand in the record, stretched to the room that the tabs have. */
  initView(): void {
    const { clientWidth, clientHeight } = this.#area.el;
    // Without a size, as when an outer element is hidden, the factors would be 0 and the children
    // would collapse. They keep their boxes until the next call.
    if (!clientWidth || !clientHeight) return;
    const { config } = this.option;
    const { items } = upgradeLayout(isRecord(config) ? config.layout : undefined);
    const { width, height } = partOf(this.option.chartConfig as PlainRecord, 'containerStyle');
    // An area 400 wide and a recorded width of 200 give 2. Without a recorded width the factor is
    // 1.
    const across = clientWidth / (sizeOf(width) || clientWidth);
    const down = clientHeight / (sizeOf(height) || clientHeight);
    for (const [id, child] of Object.entries(this.#children)) {
      const item = items[id];
      if (!item || child.targetEl.el.style.display === 'none') continue;
      // A missing position counts as 0, while a missing size stays missing instead of becoming a
      // number.
      setBox(child, {
        ...item,
        x: (item.x ?? 0) * across,
        y: (item.y ?? 0) * down,
        width: item.width && item.width * across,
        height: item.height && item.height * down,
      });
      // Comes after the box is set, so that the child measures its new size.
      child.resize();
    }
  }
}

const labelOf = (child: RuntimeWidget): string => String((child as { label?: unknown }).label ?? '');
