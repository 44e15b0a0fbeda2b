import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import {
  defaultContainerConfig,
  defaultDynamicConfig,
  defaultEventConfig,
  defaultFilterEventConfig,
} from '../../../charts/core/definition/defaults';
import type { LMChart } from '../../../charts/core/LMChart';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { getPrefix } from '../../../widgets/base/config';
import { h } from '../../../widgets/base/h';
import { CustomScrollbar } from '../../../widgets/layout/CustomScrollbar';
import { LmTabs } from '../../../widgets/tabs/LmTabs';
import { layOut } from '../../designer-panels';
import type { Form, PanelContext, SchemaItem } from '../../designer-panels/contracts';
import type { PanelTheme } from '../../records/appearance';
import { openSettings } from '../../records/schema/open';
import type { PanelTab } from '../../records/schema/store';
import { type TextKey, t } from '../texts';

export type SettingsTab = 'style' | 'dynamic' | 'event';

const TITLES: Record<SettingsTab, TextKey> = { style: 'yangshi', dynamic: 'dongxiao', event: 'shijian' };

/** The parts of a record that each tab edits. */
const PARTS: Record<SettingsTab, readonly PanelTab[]> = {
  style: ['chart', 'container'],
  dynamic: ['dynamic'],
  event: ['event'],
};

/** Which tabs suit a type: controls filter, which is their event, and have no effects of their own. */
export function tabsOf({ isFilterChart, useDynamicTag, useEventTag }: LMChart['definitions']): SettingsTab[] {
  return [
    'style',
    ...(useDynamicTag && !isFilterChart ? (['dynamic'] as const) : []),
    ...(useEventTag || isFilterChart ? (['event'] as const) : []),
  ];
}

/** What can be set of a widget; what it says nothing of is as for all widgets. */
function schemaOf(widget: LMChart, part: PanelTab): SchemaBlock[] {
  switch (part) {
    case 'chart':
      return widget.getJsonConfig();
    case 'container':
      return widget.getJsonContainerConfig() ?? defaultContainerConfig();
    case 'dynamic':
      return widget.getJsonDynamicConfig() ?? defaultDynamicConfig();
    case 'event':
      if (widget.definitions.isFilterChart) return defaultFilterEventConfig();
      return widget.getJsonEventConfig() ?? defaultEventConfig();
  }
}

/** After so long without another change, the preview has been painted. */
const CALM_MS = 200;

interface SettingsHost {
  readonly context: PanelContext;
  chart(): ChartOptionV2;
  /** Changes with one `key` that follow each other are one step. */
  edit(next: ChartOptionV2, key: string): void;
  /** Shows another record, until null ends it. Without it, dialogs show nothing before they are confirmed. */
  tryOut?(next: ChartOptionV2 | null): void;
  /** The sections that it offers; without it, all that the type has. */
  pick?(part: PanelTab, schema: SchemaBlock[]): SchemaBlock[];
}

/** The settings of a record, to see whether others have changed them. */
const textOf = ({ chartConfig, extensions, container, appearance, interactions, autoRefresh }: ChartOptionV2): string =>
  JSON.stringify([chartConfig, extensions, container, appearance, interactions, autoRefresh]);

/** All settings of a widget beside its preview. An edit goes into the record at once; a control keeps nothing. */
export class SettingsPanel {
  readonly el = h('div', 'lmchart-cm_right');
  readonly #panes: Record<SettingsTab, HTMLElement>;
  readonly #tabs: LmTabs;
  readonly #bars: CustomScrollbar[];
  #active: SettingsTab = 'style';
  #forms: Form[] = [];
  /** What the forms show. */
  #shown = '';
  #isStale = false;
  #calm?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly host: SettingsHost,
    tabs: readonly SettingsTab[],
  ) {
    const pane = () => h('div', 'lmchart-settings_pane').el;
    this.#panes = { style: pane(), dynamic: pane(), event: pane() };
    this.#bars = tabs.map((tab) => new CustomScrollbar(this.#panes[tab]));
    this.#tabs = new LmTabs(this.el.el, {
      size: 'small',
      centered: true,
      items: tabs.map((tab) => ({ key: tab, label: t(TITLES[tab]), children: this.#panes[tab] })),
      onChange: (tab) => {
        this.#active = tab as SettingsTab;
        this.#build();
      },
    });
    this.el.on('focusout', () => this.#isStale && this.refresh());
    this.#build();
  }

  /** Shows the record anew, when it has other settings by now. */
  update(): void {
    if (this.#text !== this.#shown) this.#build();
    else if (this.#isStale) this.refresh();
  }

  /** Some controls offer what the chart is made of. They are built anew when nobody is using them. */
  refresh(): void {
    this.#isStale = true;
    clearTimeout(this.#calm);
    this.#calm = setTimeout(() => {
      if (this.#isStale && !this.#isUsed) this.#build();
    }, CALM_MS);
  }

  /** Whether the author is in one of its controls, or answers a dialog. */
  get #isUsed(): boolean {
    // Those of the page too, such as the one for the target of a click.
    const dialogs = [...document.querySelectorAll(`.${getPrefix()}-modal-open, .ant-modal-wrap`)];
    const top = dialogs.findLast((dialog) => dialog.checkVisibility());
    return this.el.contains(document.activeElement) || !top?.contains(this.el.el);
  }

  get #text(): string {
    return textOf(this.host.chart());
  }

  get #theme(): PanelTheme | undefined {
    const widget = this.host.context.preview();
    const runtime = widget?.themeRuntime as { snapshot?: object } | undefined;
    if (!runtime?.snapshot) return undefined;
    const frame = widget!.definitions.isFilterChart ? 'filter' : 'component';
    return { ...(runtime.snapshot as PanelTheme), frame };
  }

  #build(): void {
    const { context } = this.host;
    const pane = this.#panes[this.#active];
    const { scrollTop } = pane;
    this.#end();
    this.#shown = this.#text;
    this.#isStale = false;
    const widget = context.preview();
    if (!widget) return;
    const theme = this.#theme;
    for (const part of PARTS[this.#active]) {
      const offered = this.host.pick?.(part, schemaOf(widget, part)) ?? schemaOf(widget, part);
      const settings = openSettings(offered as SchemaItem[], this.host.chart(), part, { theme, widget });
      const store = () => settings.store(this.host.chart());
      const changed = (_item: SchemaItem, path: string) => {
        const next = store();
        // First: this panel hears of the edit too, and must not take the control away that is being dragged.
        this.#shown = textOf(next);
        this.host.edit(next, `${part} ${path}`);
      };
      const form = layOut(settings.items, context, changed, (isOver) => this.host.tryOut?.(isOver ? null : store()));
      this.#forms.push(form);
      pane.append(form.el);
    }
    if (this.#forms.every(({ isEmpty }) => isEmpty)) {
      pane.replaceChildren(h('div', 'lmchart-l_empty').innerText(t('meiyoushezhi')).el);
    }
    pane.scrollTop = scrollTop;
  }

  #end(): void {
    for (const form of this.#forms.splice(0)) form.destroy();
    for (const pane of Object.values(this.#panes)) pane.replaceChildren();
  }

  destroy(): void {
    clearTimeout(this.#calm);
    this.#end();
    for (const bar of this.#bars) bar.destroy();
    this.#tabs.destroy();
    this.el.el.remove();
  }
}
