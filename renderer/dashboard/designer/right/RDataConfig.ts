/*
 * Lists the datasets of the dashboard with their fields, and lets the author search, fold, add,
 * edit and remove them. Changes to the list of datasets pass through #change as one edit of the
 * data key; those that take datasets out go through #replace first, which asks if something uses
 * them. The list is drawn anew as a whole: update does so when the datasets or the sheets have
 * changed, while searching and folding call #draw directly.
 */
import type { DashboardConfig, DataSource } from '../../../contracts/dashboard';
import { recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { icon, RIGHT_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { LmInput } from '../../../widgets/input/LmInput';
import { LmModal } from '../../../widgets/modal/LmModal';
import { fieldItem } from '../../chart-designer/fields/DataPanel';
import { MORE_SVG, RESET_SVG } from '../../designer-panels/icons';
import { isOnServer } from '../../runtime/data/parameters';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';
import { askRows } from './askRows';
import { countUses, fieldsIn, keyOf, replaceSources, withPicked } from './datasets';

/** The kinds of data that an author can add: rows that he types, and data sheets. */
export const DATA_KIND = { rows: 1, sheets: 5 } as const;

/** The datasets of the dashboard with their fields. */
export class RDataConfig {
  readonly el = h('div', 'lmchart-datasets').el;
  readonly #list = h('ul', 'lmchart-datasets_list');
  readonly #search: LmInput;
  readonly #refresh: LmButton;
  readonly #parts: { destroy(): void }[];
  /** The datasets whose fields are folded. */
  readonly #folded = new Set<string>();
  /** What the list shows. */
  #shown: readonly unknown[] = [];
  /**
   * The menus of the rows now drawn. They are replaced at each drawing, unlike #parts, which live
   * as long as the panel.
   */
  #menus: { destroy(): void }[] = [];
  #question?: LmModal;

  constructor(private readonly designer: Designer) {
    const bar = h('div', 'lmchart-datasets_bar');
    this.#parts = this.#createAdd(bar.el);
    this.#refresh = new LmButton(bar.el, {
      type: 'link',
      size: 'small',
      icon: icon(RESET_SVG),
      children: say('刷新字段'),
      onClick: () => void designer.refreshSheets(),
    });
    const field = h('div', 'lmchart-datasets_search');
    // Has to exist before the first update, because #draw reads the query from it.
    this.#search = new LmInput(field.el, {
      size: 'small',
      allowClear: true,
      label: say('搜索字段'),
      placeholder: say('搜索字段'),
      onInput: () => this.#draw(),
    });
    this.el.append(bar.el, field.el, this.#list.el);
    this.update();
  }

  /** A single kind is added at once. */
  #createAdd(bar: HTMLElement): { destroy(): void }[] {
    const { dataSet } = this.designer.options;
    const offered = dataSet?.length ? dataSet : [{ id: DATA_KIND.rows, value: say('新建JSON数据集') }];
    // Kinds that #add can't handle are left out. If none remains, the button is disabled.
    const kinds = offered.filter(({ id }) => Object.values<number>(DATA_KIND).includes(id));
    const holder = h('span');
    bar.append(holder.el);
    const button = new LmButton(holder.el, {
      type: 'link',
      size: 'small',
      children: say('添加数据集'),
      disabled: kinds.length === 0,
      // With several kinds the button itself does nothing, and the menu around it takes the click.
      onClick: () => kinds.length === 1 && this.#add(kinds[0]!.id),
    });
    if (kinds.length < 2) return [button];
    const menu = new LmDropdown(holder.el, {
      items: kinds.map(({ id, value }) => ({ key: String(id), label: value })),
      onClick: ({ key }) => this.#add(Number(key)),
    });
    return [menu, button];
  }

  #add(kind: number): void {
    if (kind === DATA_KIND.rows) {
      void this.#editRows();
      return;
    }
    // The picker gets the datasets from the server alone; rows typed by hand are not its concern.
    const sources = this.designer.sources.filter(isOnServer);
    this.designer.options.pickData?.(sources, (picked) => {
      // A function and not a finished config: if the author has to confirm first, it is applied to
      // the dashboard as it is at that moment.
      const next = (config: DashboardConfig) => withPicked(config, picked);
      // A trial run on the present config shows which datasets would be gone. With A and B on the
      // server and A alone left by the trial, B is what #replace asks about.
      const kept = new Set(next(this.designer.config).data.dataConfig.map(keyOf));
      this.#replace(
        sources.filter((source) => !kept.has(keyOf(source))),
        next,
      );
    });
  }

  /** A step that takes datasets out. Where something uses them, its author says first that he wants it. */
  #replace(removed: readonly DataSource[], next: (config: DashboardConfig) => DashboardConfig): void {
    const uses = countUses(this.designer.config, removed);
    if (uses === 0) {
      this.#change(next);
      return;
    }
    const names = removed.map(({ name }) => name).join(displayText('、'));
    // A question still open belongs to an earlier step and is closed, so that two can't stand at
    // once.
    this.#question?.destroy();
    // The names are put in last, so a name containing "{uses}" stays as it is, and by a function,
    // so "$&" in a name isn't read as a replacement pattern.
    this.#question = LmModal.confirm({
      title: say('删除数据集'),
      content: say('“{names}”有{uses}处在使用，删除后那里可能没有数据。仍要删除吗？')
        .replace('{uses}', String(uses))
        .replace('{names}', () => names),
      okText: displayText('删除'),
      centered: true,
      onOk: () => this.#change(next),
    });
  }

  /**
   * The change must return a new config with a new dataConfig: update compares by identity and
   * would miss a list altered in place.
   */
  #change(change: (config: DashboardConfig) => DashboardConfig): void {
    this.designer.edit({ kind: 'canvasUpdate', keys: ['data'] }, change(this.designer.config));
  }

  async #editRows(edited?: DataSource): Promise<void> {
    const key = edited && keyOf(edited);
    // The dataset being edited is left out, or keeping its own name would count as a duplicate.
    const names = this.designer.sources.flatMap((source) => (keyOf(source) === key ? [] : [source.name]));
    const answer = await askRows({ name: edited?.name, rows: edited && recordsIn(edited.response_data) }, names);
    if (!answer) return;
    // Members of the edited dataset that the dialog doesn't ask for are carried over.
    const source: DataSource = { ...edited, name: answer.name, type: DATA_KIND.rows, response_data: answer.rows };
    this.#change((config) => {
      const before = config.data.dataConfig;
      // Looked up after the dialog has closed, since the list may have changed meanwhile. A
      // dataset that isn't in it, such as a new one, gets -1 and is put at the end.
      const place = before.findIndex((one) => keyOf(one) === key);
      return replaceSources(config, place < 0 ? [...before, source] : before.with(place, source));
    });
  }

  #remove(removed: DataSource): void {
    this.#replace([removed], (config) => {
      const dataConfig = config.data.dataConfig.filter((source) => keyOf(source) !== keyOf(removed));
      return { ...config, data: { ...config.data, dataConfig } };
    });
  }

  /**
   * Cheap enough to call after any change. The revision stands beside the datasets because the
   * state of a sheet can change while dataConfig remains the same object.
   */
  update(): void {
    const { config, sheets } = this.designer;
    const next = [config.data.dataConfig, sheets.revision];
    if (next.every((value, place) => value === this.#shown[place])) return;
    this.#shown = next;
    this.#draw();
  }

  #draw(): void {
    const { sources, sheets } = this.designer;
    const query = this.#search.getValue().trim().toLowerCase();
    this.#refresh.setLoading(sources.some((source) => sheets.isReading(source)));
    // splice(0) empties the array while handing out its menus, so the rows drawn next start with a
    // fresh list.
    for (const menu of this.#menus.splice(0)) menu.destroy();
    const rows = sources.flatMap((source) => this.#dataset(source, query) ?? []);
    // An empty list has two reasons: there are datasets but the query matches none, or there are
    // none at all.
    const empty = h('li', 'lmchart-l_empty').innerText(say(sources.length > 0 ? '没有找到字段' : '还没有数据集'));
    this.#list.el.replaceChildren(...(rows.length > 0 ? rows : [empty.el]));
  }

  #dataset(source: DataSource, query: string): HTMLElement | undefined {
    const fields = fieldsIn(source).filter(({ name }) => name.toLowerCase().includes(query));
    // Without a query a dataset without fields still gets its row, so that it can be edited or
    // removed.
    if (query && fields.length === 0) return undefined;
    const key = keyOf(source);
    const { sheets } = this.designer;
    // A search unfolds what it finds without forgetting the folds: they are back once the query is
    // cleared.
    const isOpen = Boolean(query) || !this.#folded.has(key);
    const toggle = h('button', 'lmchart-datasets_name')
      .attr({ type: 'button', title: source.name, 'aria-expanded': isOpen })
      .children(icon(RIGHT_OUTLINED_SVG), h('span').innerText(source.name))
      .on('click', () => {
        // delete tells whether the key was there, so one line toggles: a folded dataset is
        // unfolded, an open one is added.
        if (!this.#folded.delete(key)) this.#folded.add(key);
        this.#draw();
      });
    const head = h('div', 'lmchart-datasets_head').child(toggle);
    if (sheets.isLost(source)) head.child(h('span', 'lmchart-datasets_lost').innerText(say('未能刷新')));
    this.#menus.push(this.#menu(source, head.el));
    const row = h('li').child(head);
    if (isOpen) {
      const items = fields.map((field) => fieldItem(field).addClass('lmchart-l_fields_item_noDrop'));
      const note = sheets.isReading(source) ? displayText('加载中') : say('没有字段');
      row.children(...(items.length > 0 ? items : [h('div', 'lmchart-l_empty').innerText(note)]));
    }
    return row.el;
  }

  #menu(source: DataSource, head: HTMLElement): { destroy(): void } {
    return new LmDropdown(head, {
      children: iconButton(MORE_SVG, say('更多')).el,
      placement: 'bottomRight',
      items: [
        { key: 'edit', label: say('编辑') },
        { key: 'remove', label: displayText('删除') },
      ],
      // A dataset from the server is edited outside this panel, which just announces it; typed
      // rows are edited here.
      onClick: ({ key }) => {
        if (key === 'remove') this.#remove(source);
        else if (isOnServer(source)) this.designer.trigger('dataset-edited', source);
        else void this.#editRows(source);
      },
    });
  }

  /**
   * An open question is closed too, since its answer would still edit the dashboard.
   */
  destroy(): void {
    this.#question?.destroy();
    for (const part of [...this.#menus, ...this.#parts, this.#refresh, this.#search]) part.destroy();
    this.el.remove();
  }
}
