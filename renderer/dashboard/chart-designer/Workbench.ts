/*
 * Builds the editor of one widget and keeps its panels in step. The panels share one session: an
 * edit in any of them goes to it, and its callback runs #update, which refreshes them all. Which
 * panels and lists exist is settled once in the constructor, from the widget's type and from
 * whether it stands alone. Saving hands the session's record to the exits, and destroy ends the
 * panels together with the session.
 */
import type { FieldCount, SchemaBlock } from '../../charts/core/definition/ChartDefinition';
import type { DatasheetColumn } from '../../contracts/data';
import type { DesignerOptions, EditedWidget } from '../../contracts/designer';
import { type ChartOptionV2, FieldType } from '../../contracts/widget';
import { onBackOnline } from '../../shell/core/networkStatus';
import type { Release } from '../../widgets/base/events';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { SidePanel } from '../../widgets/layout/SidePanel';
import type { PanelTab } from '../records/schema/store';
import { fieldsIn } from './binding/fields';
import { Session, type Surroundings } from './binding/Session';
import { DataPanel } from './fields/DataPanel';
import { FieldDrag } from './fields/FieldDrag';
import { FieldZone, type ZoneSettings } from './fields/FieldZone';
import type { Exits, Workspace } from './frame/DesignerFrame';
import { Header } from './frame/Header';
import { Preview } from './preview/Preview';
import { SettingsPanel, tabsOf } from './settings/SettingsPanel';
import { t } from './texts';

/**
 * The upper end of a count: [0, 3] gives 3, and a plain 1 gives 1. Zero means that no field can be
 * taken.
 */
const most = (count: FieldCount) => (typeof count === 'number' ? count : count[1]);

/** All panels around one edited widget. They show its one record, and end with it. */
export class Workbench implements Workspace<ChartOptionV2> {
  readonly el = h('div', 'lmchart-controlDesigner');
  readonly session: Session;
  readonly #header: Header;
  readonly #data?: DataPanel;
  readonly #zones: FieldZone[];
  readonly #preview: Preview;
  readonly #settings: SettingsPanel;
  readonly #drag = new FieldDrag();
  readonly #sides: SidePanel[] = [];
  readonly #unwatch: Release;
  /** Fields and preview: editors of containers have more to show there. */
  protected readonly chartColumn: ElementWrapper;
  protected changed = () => {};
  protected redrawn = () => {};

  constructor(edited: EditedWidget & Surroundings, options: DesignerOptions, exits: Exits<ChartOptionV2>) {
    this.session = new Session(edited, options, () => this.#update());
    const { session } = this;
    const save = () => exits.save(session.saved);
    this.#header = new Header(edited, session, { save, leave: exits.leave }, options.onUnsaved);
    const main = h('div', 'lmchart-controlDesigner_main');
    this.el.children(this.#header.el, main);
    // The callback uses the settings panel, which is assigned further down, so the preview must
    // not call it while it is being constructed.
    this.#preview = new Preview(session, () => {
      this.#settings.refresh();
      this.redrawn();
    });
    const { type } = session;
    const { isDrawnOnly = false } = edited;
    const isInside = edited.lockedField !== undefined;
    // Such a widget gets no lists for selectors, filters and tooltips, and no tab for events.
    const isDependent = isInside || isDrawnOnly;

    if (type.showDataSheet) {
      this.#data = new DataPanel(session, this.#drag, isInside, (column) => this.#add(column));
      // Once a dragged field has landed, the choice in the data panel is cleared.
      this.#drag.dropped = () => this.#data?.unchoose();
      main.child(this.#beside('left', t('shujuji'), 220, this.#data.el));
    }
    const zone = (settings: ZoneSettings, isRow: boolean) => new FieldZone(session, this.#drag, settings, isRow);
    const lists =
      type.showDataConfig && !isDependent
        ? [
            zone({ place: { zone: 'selectors' }, title: t('xuanzeqi') }, false),
            zone({ place: { zone: 'filters' }, title: t('guolvqi') }, false),
            zone({ place: { zone: 'tooltips' }, title: t('tishixinxi') }, false),
          ]
        : [];
    if (lists.length > 0) main.child(h('div', 'lmchart-l_dataConfig').children(...lists.map(({ el }) => el)));
    // The lists are made from the chart as it is now. Later edits update them, but neither add nor
    // remove one.
    const bar = this.#bar().map((settings) => zone(settings, true));
    this.#zones = [...lists, ...bar];
    this.chartColumn = h('div', 'lmchart-chart_main').children(
      bar.length > 0 ? h('div', 'lmchart-cm_bar').children(...bar.map(({ el }) => el)) : null,
      this.#preview.el,
    );
    main.child(this.chartColumn);
    const tabs = tabsOf(type).filter((tab) => !isDependent || tab !== 'event');
    const host = {
      context: session.context,
      // A function, so that the settings read the session's present chart each time and not the
      // one from construction.
      chart: () => session.chart,
      edit: (next: ChartOptionV2, key: string) => session.edit(next, key),
      tryOut: (next: ChartOptionV2 | null) => session.tryOut(next),
      pick: (_part: PanelTab, schema: SchemaBlock[]) =>
        isDrawnOnly ? schema.filter(({ key }) => key !== 'autoRefresh') : schema,
    };
    this.#settings = new SettingsPanel(host, tabs);
    main.child(this.#beside('right', t('shezhi'), 260, this.#settings.el));
    this.#unwatch = onBackOnline(() => session.refresh());
    // Comes last, so that an update it causes finds all panels in place. Nobody waits for it: the
    // editor is there before the fields are.
    void session.readFields();
  }

  /** The lists over the preview: those that split the chart first, then its dimensions, one list for each set, then its measures. */
  #bar(): ZoneSettings[] {
    const { type, edited, chart } = this.session;
    const { lockedField } = edited;
    // Older tables have dimensions that their type no longer takes: they can be taken out.
    const takesNone = most(type.indexCount) === 0 && fieldsIn(chart, 'indexs').length === 0;
    const drills = !edited.isDrawnOnly;
    const splits = (type.dimensionRoles ?? []).map(
      (role): ZoneSettings => ({ place: { zone: 'indexs', role }, title: t('fenqu') }),
    );
    // Sets that take no field get no list. A type with sets never falls back to the single list
    // below, even if none of its sets is left, and only that single list knows the locked field.
    const sets = type.multiIndex?.filter(({ indexCount }) => most(indexCount) !== 0);
    const dimensions: ZoneSettings[] = sets
      ? sets.map(({ name, axis }) => ({ place: { zone: 'indexs', axis }, title: name, drills }))
      : takesNone
        ? []
        : [{ place: { zone: 'indexs' }, title: type.indexName, drills, lockedField }];
    const measures: ZoneSettings[] =
      most(type.columnCount) === 0 ? [] : [{ place: { zone: 'columns' }, title: type.columnName }];
    return [...splits, ...dimensions, ...measures];
  }

  /** Numbers are measures, and all else a dimension, where the type takes both. */
  #add(column: DatasheetColumn): void {
    const usual = Number(column.data_type) === FieldType.number ? ['columns', 'indexs'] : ['indexs', 'columns'];
    // Finds the first list of each kind that does not split the chart, in the usual order, and
    // skips kinds without one. A number in a type without measures thus goes to the dimensions,
    // and with neither list nothing happens.
    const places = usual.flatMap((name) => this.#zones.find(({ zone, splits }) => zone === name && !splits) ?? []);
    places[0]?.take([column]);
  }

  /** A panel that can be made wider, and folded away. */
  #beside(side: 'left' | 'right', name: string, width: number, panel: ElementWrapper): HTMLElement {
    const place = new SidePanel({ side, name, width, least: 200, most: 480 });
    place.content.append(panel.el);
    this.#sides.push(place);
    return place.el;
  }

  #update(): void {
    this.#header.update();
    this.#data?.update();
    for (const zone of this.#zones) zone.update();
    this.#preview.update();
    // The settings panel is made last and may still be missing here. Header, lists and preview are
    // used without a check, so no update may come before they exist.
    this.#settings?.update();
    this.changed();
  }

  get draft(): ChartOptionV2 | undefined {
    // Without changes there is no draft, which callers can tell from an unchanged record.
    return this.session.isChanged ? this.session.saved : undefined;
  }

  destroy(): void {
    // First of all, so that a returning connection can't refresh a session that has ended.
    this.#unwatch();
    for (const side of this.#sides) side.destroy();
    this.session.end();
    this.#drag.stop();
    this.#header.destroy();
    this.#data?.destroy();
    for (const zone of this.#zones) zone.destroy();
    this.#settings.destroy();
    this.#preview.destroy();
    this.el.el.remove();
  }
}
