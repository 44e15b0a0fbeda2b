/*
 * Connects the query designer widget with the report. Datasets flow in through offer, which lists
 * their fields and parameters, and the stored settings through show. Edits flow back through the
 * change listener into paramsConfig. The field shown holds the settings that the widget has at the
 * moment, so that a change made in the widget is not loaded into it again.
 */
import { isEqual } from 'lodash';
import type { ParamsConfig, QueryParam } from '../../../contracts/query';
import { recordsIn } from '../../../kernel/records';
import { lmSearchManage } from '../../../query/designer';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import type { Design } from '../engine/Design';
import { fieldsOf } from '../engine/sources';

/** With what the query panel of a new report begins. */
export const paramsDefaultOption = (params: QueryParam[] = []): ParamsConfig => ({
  panelStyles: {
    isOpen: false,
    initLoad: true,
    queryStyle: '2',
    position: '1',
    defaultUnfold: true,
    panelBackground: 'rgb(242, 243, 244)',
    defaultOpen: false,
    buttonName: displayText('查询'),
    color: '#fff',
    bgColor: '#4E89FB',
  },
  paramsManagement: { paramsConfig: params },
});

const named = ({ name }: { name?: unknown }) => ({ name: String(name), value: String(name) });

/** Each name once. */
const distinct = <Entry extends { name: string }>(entries: readonly Entry[]): Entry[] =>
  [...new Map(entries.toReversed().map((entry) => [entry.name, entry])).values()].toReversed();

/** What readers are asked before they see the report. */
export class QueryPanel {
  readonly el = h('div', 'lm-report-query').el;
  private readonly manager = lmSearchManage(this.el);
  private readonly releases: Release[];
  /** The settings that it shows. */
  private shown: { config?: ParamsConfig } | undefined;

  constructor(private readonly design: Design) {
    this.manager.setSheetData((async (name: string) => this.columnsOf(name)) as never);
    this.manager.on('change', () => {
      const config = this.manager.getData();
      // Set before the design is told: if that leads to a sheet event, show finds equal settings
      // and leaves the widget and its state alone.
      this.shown = { config };
      design.set({ paramsConfig: config });
    });
    this.releases = [design.on('datasets', () => this.offer()), design.on('sheet', () => this.show())];
    // Nothing has been shown yet, so this loads the widget even when the report has no settings.
    this.show();
  }

  private offer(): void {
    const { datasets } = this.design.report;
    const fields = datasets.flatMap(fieldsOf);
    const params = datasets.flatMap((entry) => recordsIn(entry.params));
    this.manager.setSheetList(
      datasets.map((entry) => ({ ...entry, value: entry.name, columns: fieldsOf(entry).map(named) })) as never,
    );
    // When datasets share a field name, the first entry is kept, at the place of the last. Fields
    // a, b, a become b and then the first a.
    this.manager.setColumns(distinct(fields.map((field) => ({ ...field, value: field.name }))) as never);
    this.manager.setDatasetParams(distinct(params.map((param) => ({ ...param, ...named(param) }))) as never);
  }

  private columnsOf(name: string) {
    const entry = this.design.report.datasets.find((dataset) => dataset.name === name);
    return { columns: fieldsOf(entry).map(named), params: recordsIn(entry?.params).map(named) };
  }

  /** Follows undo, and another report. */
  private show(): void {
    const { paramsConfig } = this.design.report;
    // The wrapping object tells a panel that has shown nothing yet from one that has shown a
    // report without settings.
    if (this.shown && isEqual(paramsConfig, this.shown.config)) return;
    this.shown = { config: paramsConfig };
    const { panelStyles, paramsManagement } = paramsDefaultOption();
    // Styles are filled up one by one from the defaults, while the parameters are taken whole or
    // not at all.
    this.manager.setData({
      panelStyles: { ...panelStyles, ...paramsConfig?.panelStyles },
      paramsManagement: paramsConfig?.paramsManagement ?? paramsManagement,
    });
  }

  destroy(): void {
    for (const release of this.releases) release();
    this.manager.destroy();
    this.el.remove();
  }
}
