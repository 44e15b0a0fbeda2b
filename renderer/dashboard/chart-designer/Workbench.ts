import type { FieldCount } from '../../charts/core/definition/ChartDefinition';
import type { DesignerOptions, EditedWidget } from '../../contracts/designer';
import type { ChartOptionV2 } from '../../contracts/widget';
import { onBackOnline } from '../../shell/core/networkStatus';
import type { Release } from '../../widgets/base/events';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { icon, NEXT_SVG, PREVIOUS_SVG } from '../../widgets/base/icons';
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

const most = (count: FieldCount) => (typeof count === 'number' ? count : count[1]);

/** All panels around one edited widget. They show its one record, and end with it. */
export class Workbench implements Workspace {
  readonly el = h('div', 'lmchart-controlDesigner');
  readonly session: Session;
  readonly #header: Header;
  readonly #data?: DataPanel;
  readonly #zones: FieldZone[];
  readonly #preview: Preview;
  readonly #settings: SettingsPanel;
  readonly #drag = new FieldDrag();
  readonly #unwatch: Release;
  /** Fields and preview: editors of containers have more to show there. */
  protected readonly chartColumn: ElementWrapper;
  protected changed = () => {};
  protected redrawn = () => {};

  constructor(edited: EditedWidget & Surroundings, options: DesignerOptions, exits: Exits<ChartOptionV2>) {
    this.session = new Session(edited, options, () => this.#update());
    const { session } = this;
    const save = () => exits.save(session.saved);
    this.#header = new Header(edited.headerOption.title, session, { save, leave: exits.leave });
    const main = h('div', 'lmchart-controlDesigner_main');
    this.el.children(this.#header.el, main);
    this.#preview = new Preview(session, () => {
      this.#settings.refresh();
      this.redrawn();
    });
    const { type } = session;
    const isInside = edited.lockedField !== undefined;

    if (type.showDataSheet) {
      this.#data = new DataPanel(session, this.#drag, isInside);
      this.#drag.dropped = () => this.#data?.unchoose();
      main.children(this.#data.el, this.#handle('left', main));
    }
    const zone = (settings: ZoneSettings, isRow: boolean) => new FieldZone(session, this.#drag, settings, isRow);
    const lists =
      type.showDataConfig && !isInside
        ? [
            zone({ place: { zone: 'selectors' }, title: t('xuanzeqi') }, false),
            zone({ place: { zone: 'filters' }, title: t('guolvqi') }, false),
            zone({ place: { zone: 'tooltips' }, title: t('tishixinxi') }, false),
          ]
        : [];
    if (lists.length > 0) main.child(h('div', 'lmchart-l_dataConfig').children(...lists.map(({ el }) => el)));
    const bar = this.#bar().map((settings) => zone(settings, true));
    this.#zones = [...lists, ...bar];
    this.chartColumn = h('div', 'lmchart-chart_main').children(
      bar.length > 0 ? h('div', 'lmchart-cm_bar').children(...bar.map(({ el }) => el)) : null,
      this.#preview.el,
    );
    main.child(this.chartColumn);
    const tabs = tabsOf(type).filter((tab) => !isInside || tab !== 'event');
    const edit = (next: ChartOptionV2, key: string) => session.edit(next, key);
    this.#settings = new SettingsPanel({ context: session.context, chart: () => session.chart, edit }, tabs);
    main.children(this.#handle('right', main), this.#settings.el);
    this.#unwatch = onBackOnline(() => session.refresh());
    void session.readFields();
  }

  /** The lists over the preview: those that split the chart first, then its dimensions, one list for each set, then its measures. */
  #bar(): ZoneSettings[] {
    const { type, edited, chart } = this.session;
    const { lockedField } = edited;
    // Older tables have dimensions that their type no longer takes: they can be taken out.
    const takesNone = most(type.indexCount) === 0 && fieldsIn(chart, 'indexs').length === 0;
    const drills = true;
    const splits = (type.dimensionRoles ?? []).map(
      (role): ZoneSettings => ({ place: { zone: 'indexs', role }, title: t('fenqu') }),
    );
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

  /** Folds the panel before it, or the one behind it. */
  #handle(side: 'left' | 'right', main: ElementWrapper): ElementWrapper {
    const [open, folded] = side === 'left' ? [PREVIOUS_SVG, NEXT_SVG] : [NEXT_SVG, PREVIOUS_SVG];
    const button = h('button', `lmchart-cd_handle lmchart-cd_handle-${side}`).attr('type', 'button');
    const show = (isOpen: boolean) => {
      main.active(!isOpen, `lmchart-folded-${side}`);
      const label = t(isOpen ? 'shouqi' : 'zhankai');
      button.attr({ 'aria-expanded': isOpen, 'aria-label': label, title: label });
      button.el.replaceChildren(icon(isOpen ? open : folded));
    };
    show(true);
    return button.on('click', () => show(main.hasClass(`lmchart-folded-${side}`)));
  }

  #update(): void {
    this.#header.update();
    this.#data?.update();
    for (const zone of this.#zones) zone.update();
    this.#preview.update();
    this.#settings?.update();
    this.changed();
  }

  destroy(): void {
    this.#unwatch();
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
