/*
 * Keeps the widgets of all tabs in one content element and hides those whose tab is not active.
 * Settings are normalised first; rendering then builds the shell once, fills the tab strip,
 * applies the appearance and marks the active tab. Each widget carries the id of its tab in its
 * data attributes, and visibility is decided from that. Switching tabs shows the right widgets at
 * once, resizes them in the next frame and announces the change with a bubbling event.
 */
import './tabs.css';
import { choice } from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { resolveColor } from '../../../../charts/core/theme/resolveColor';
import {
  BI_TAB_CONTAINER_TYPE,
  type BiTabConfig,
  type DashboardWidget,
  type LayoutContainer,
  type LayoutItem,
} from '../../../../contracts/dashboard';
import type { ChartConfig } from '../../../../contracts/widget';
import { h } from '../../../../widgets/base/h';
import { PlainWidget } from '../../PlainWidget';
import { fittedPlace } from '../boxes/place';
import { createDefaultBiTabConfig, DEFAULT_BI_TAB_APPEARANCE, normalizeBiTabConfig } from './config';
import { TabStrip } from './TabStrip';

const ALIGN_MAP: Readonly<Record<string, string>> = {
  left: 'flex-start',
  // Where the tabs are longer than their strip, the first ones must stay in reach.
  center: 'safe center',
  right: 'safe flex-end',
};

/**
 * The order matters: #applyAppearance destructures the results by position, for these sizes and
 * for the colours below.
 */
const SIZES = ['height', 'sideWidth', 'gap', 'radius', 'indicatorWidth', 'fontSize', 'fontWeight'] as const;
const COLOURS = ['defaultColor', 'activeColor', 'activeBackground', 'indicatorColor'] as const;

/**
 * Reads a leading number, so "36px" gives 36. Zero, negative numbers and text without a number
 * give the fallback.
 */
const toPositiveNumber = (value: unknown, fallback: number): number => {
  const number = Number.parseFloat(String(value));
  return number > 0 && Number.isFinite(number) ? number : fallback;
};

const tabSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'yeqian',
        key: 'biTabConfig',
        children: [
          { key: 'items', widget: 'tabItems', default: createDefaultBiTabConfig().items },
          {
            key: 'appearance',
            children: [
              choice('weizhi', 'position', [
                { name: 'shang', value: 'top' },
                { name: 'xia', value: 'bottom' },
                { name: 'zuo', value: 'left' },
                { name: 'you', value: 'right' },
              ]),
            ],
          },
        ],
      },
    ],
    containerMixins: ['base', 'title'],
  });

/** Shows the widgets of one of its tabs at a time. */
export class BiTabContainer extends PlainWidget implements LayoutContainer {
  /**
   * Fields are set in this order after the base constructor has returned: chartConfig must exist
   * by then, and the active tab is taken from the config just read.
   */
  biTabConfig = configOf(this.chartConfig);
  activeSlotId = this.biTabConfig.defaultActiveId;
  layoutConfig: LayoutContainer['layoutConfig'] = { mode: 'free' };
  /** The widgets of all tabs, by their ids. */
  readonly layoutChildren = new Map<string, DashboardWidget>();
  readonly #shell = h('div', 'lm-bi-tab-shell');
  readonly #content = h('div', 'lm-bi-tab-content');
  readonly #strip = new TabStrip(h('div', 'lm-bi-tab-header').el, {
    activeClass: 'is-active',
    open: (slotId) => this.setActiveSlot(slotId),
  });
  /**
   * The pending resize, kept so that a later switch or destroy can cancel it.
   */
  #frame = 0;

  definition(): void {
    this.describe({
      type: BI_TAB_CONTAINER_TYPE,
      width: '720px',
      height: '420px',
      defaultOption: {},
      jsonConfig: tabSchema,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    this.layoutConfig = { mode: 'free' };
    this.biTabConfig = configOf(chartConfig);
    // New settings leave readers on their tab as long as it still exists.
    if (!this.#hasTab(this.activeSlotId)) this.activeSlotId = this.biTabConfig.defaultActiveId;
  }

  /** There are no rows to take. */
  override setData(): void {}

  /**
   * The strip needs its tabs before one can be marked. Repeated calls are fine, as the shell is
   * built only where it is absent; resize relies on that.
   */
  render(): void {
    this.#ensureStructure();
    this.#strip.setTabs(this.biTabConfig.items, ({ id }) => id, tabOf);
    this.#applyAppearance();
    this.#showActive();
    this.closeLoading();
  }

  override resize(): void {
    this.render();
  }

  getActiveSlotId(): string {
    return this.activeSlotId;
  }

  /** All tabs share one element. */
  getContentElement(): HTMLElement {
    this.#ensureStructure();
    return this.#content.el;
  }

  applyChildLayout(child: DashboardWidget, item: LayoutItem): void {
    const { el } = child.targetEl;
    this.layoutChildren.set(String(child.id), child);
    // A widget without a slot goes to the tab that is active now and stays with it after a switch.
    Object.assign(el.dataset, {
      layoutParentId: this.id,
      layoutSlotId: String(item.slotId || this.activeSlotId),
    });
    h(el).css({ ...fittedPlace(item), order: Number(item.order) || 0 });
    this.#showChild(el);
  }

  /**
   * Returns true only for a real change. An unknown id changes nothing; the id already active
   * refreshes the marks but causes neither resize nor event. With emit set to false the switch is
   * silent.
   */
  setActiveSlot(slotId: string, { emit = true } = {}): boolean {
    const wanted = String(slotId ?? '');
    if (!this.#hasTab(wanted)) return false;
    // Must be compared before the new id is stored, or no switch would count as one.
    const isOther = wanted !== this.activeSlotId;
    this.activeSlotId = wanted;
    this.#showActive();
    if (!isOther) return false;
    this.#resizeActive();
    if (emit) {
      const detail = { chartId: this.id, slotId: wanted };
      this.targetEl.el.dispatchEvent(new CustomEvent('bi-tab-change', { bubbles: true, detail }));
    }
    return true;
  }

  override destroy(): void {
    // Otherwise the frame could still resize widgets after the container is gone.
    cancelAnimationFrame(this.#frame);
    super.destroy();
  }

  #hasTab(slotId: string): boolean {
    return this.biTabConfig.items.some(({ id }) => id === slotId);
  }

  /** The widgets may come before the container is drawn, or while it stands outside the page. */
  #ensureStructure(): void {
    const { el } = this.controlEl;
    if (el.contains(this.#shell.el)) return;
    this.controlEl.addClass('lm-bi-tab-container').attr('data-layout-container-type', BI_TAB_CONTAINER_TYPE);
    // Replaces whatever else stood in the control element.
    el.replaceChildren(this.#shell.children(this.#strip.el, this.#content).el);
  }

  #applyAppearance(): void {
    const { appearance } = this.biTabConfig;
    const { position, variant, align, padding } = appearance;
    const [height, sideWidth, gap, radius, indicatorWidth, fontSize, fontWeight] = SIZES.map((key) =>
      toPositiveNumber(appearance[key], DEFAULT_BI_TAB_APPEARANCE[key]),
    );
    // An empty colour becomes null, and the default is handed over as the fallback.
    const [normal, active, ground, indicator] = COLOURS.map((key) =>
      resolveColor(appearance[key] || null, undefined, DEFAULT_BI_TAB_APPEARANCE[key]),
    );
    this.#shell.attr({ 'data-position': position, 'data-variant': variant }).css({
      '--bi-tab-radius': `${radius}px`,
      '--bi-tab-default-color': normal,
      '--bi-tab-active-color': active,
      '--bi-tab-active-bg': ground,
      '--bi-tab-indicator-color': indicator,
      '--bi-tab-indicator-width': `${indicatorWidth}px`,
      '--bi-tab-font-size': `${fontSize}px`,
      '--bi-tab-font-weight': fontWeight,
    });
    // On the left or right the strip has a set width and full height; at the top or bottom it is
    // the reverse.
    const isVertical = position === 'left' || position === 'right';
    h(this.#strip.el)
      .attr({ 'data-align': align, 'aria-orientation': isVertical ? 'vertical' : null })
      .css({
        justifyContent: ALIGN_MAP[align] ?? 'flex-start',
        gap: `${gap}px`,
        padding: padding || DEFAULT_BI_TAB_APPEARANCE.padding,
        width: isVertical ? `${sideWidth}px` : '100%',
        height: isVertical ? '100%' : `${height}px`,
      });
  }

  #showActive(): void {
    this.#strip.mark(this.activeSlotId);
    // The active id must name an existing tab here, so defaultActiveId has to be one of the items.
    const { title } = this.biTabConfig.items.find(({ id }) => id === this.activeSlotId)!;
    this.#content.attr({ role: 'tabpanel', 'aria-label': title });
    // Widgets that have left the content element are forgotten here. Deleting from a Map while
    // looping over it is allowed.
    for (const [id, { targetEl }] of this.layoutChildren) {
      if (this.#content.contains(targetEl.el)) this.#showChild(targetEl.el);
      else this.layoutChildren.delete(id);
    }
  }

  /** What belongs to a tab that is gone stands on the first one: nobody would find it again. */
  #isActive({ dataset: { layoutSlotId = '' } }: HTMLElement): boolean {
    // Needs at least one tab. The stored slot is not rewritten: if tab "b" goes, its widgets count
    // as the first tab's, and they return to "b" if that id comes back.
    return (this.#hasTab(layoutSlotId) ? layoutSlotId : this.biTabConfig.items[0]!.id) === this.activeSlotId;
  }

  #showChild(child: HTMLElement): void {
    child.style.display = this.#isActive(child) ? 'inline-block' : 'none';
  }

  /** What was hidden has no size before the next frame. */
  #resizeActive(): void {
    // Quick switches leave a single pending frame. It checks which tab is active when it runs, so
    // only widgets then in view are resized.
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => {
      for (const child of this.layoutChildren.values()) {
        if (this.#isActive(child.targetEl.el)) child.resize();
      }
    });
  }
}

const tabOf = ({ id, title }: BiTabConfig['items'][number]): HTMLElement =>
  h('button', 'lm-bi-tab-item').attr({ type: 'button', title, 'data-slot-id': id }).innerText(title).el;

/**
 * Only a config that is undefined gets the default tabs; any other value, null included, goes
 * through normalising.
 */
const configOf = ({ biTabConfig }: ChartConfig) =>
  biTabConfig === undefined ? createDefaultBiTabConfig() : normalizeBiTabConfig(biTabConfig);
