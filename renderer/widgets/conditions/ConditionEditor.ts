import './conditions.css';
import type { Condition, ConditionGroup } from '../../contracts/condition';
import { FieldType } from '../../contracts/widget';
import { valueKind } from '../../kernel/conditions';
import { deepCopy } from '../../kernel/records';
import { cls } from '../base/cls';
import { h } from '../base/h';
import { LmSelect } from '../select/LmSelect';
import { ConditionRow, defaultOperator, logicsOf } from './ConditionRow';
import { OperandStore } from './operand';
import { type Named, operatorsOf, type Translate } from './operators';

export interface ConditionField {
  name: string;
  /** What conditions name it by, in `column`. */
  value: string;
  dataType: FieldType;
}

export interface ConditionEditorOptions {
  /** The beginning of the host's own class names, "lmdashboard". */
  prefix: string;
  /** Gives the texts, whose keys are those of "chartshow". */
  t: Translate;
  /** They are copied: the host gets its list by `getGroups` or `onChange`. */
  groups: readonly ConditionGroup[];
  /** A single field can't be changed. */
  fields: readonly ConditionField[];
  /** A new condition, on a field when one is named. With `date_type` in it, dates are kept in the fields beside that. */
  template(field?: string): Condition;
  /** The comparisons that are offered for a kind of value, in place of all that there are. */
  operators?(type: FieldType): readonly Named<number>[];
  /** With these the author may read a field as another kind of value. */
  kinds?: readonly Named<FieldType>[];
  /** The dates that are named by their distance from today. Without them a date is always a day. */
  relativeDates?: readonly Named<string>[];
  onChange?(groups: ConditionGroup[]): void;
}

interface Group {
  record: ConditionGroup;
  rows: ConditionRow[];
}

/** Edits conditions in groups: what a filter keeps, or when a warning shows. */
export class ConditionEditor {
  readonly el: HTMLElement;
  private readonly options: ConditionEditorOptions;
  private readonly operands: OperandStore;
  private readonly list: HTMLElement;
  private groups: Group[] = [];
  private joins: { destroy(): void }[] = [];

  constructor(options: ConditionEditorOptions) {
    this.options = { ...options };
    this.operands = new OperandStore('date_type' in options.template());
    const { prefix, t } = options;
    const button = (name: string, text: string, onClick: () => void) =>
      h('button', `lm-conditions-action ${prefix}_filter-dialog-${name}`)
        .attr('type', 'button')
        .innerText(text)
        .on('click', onClick);
    const bar = h('div', `lm-conditions-bar ${prefix}_filter-dialog-groupEdit`).children(
      button('addGroup', t('tianjiazuhetiaojian'), () => this.addGroup()),
      button('clearGroup', t('qingkongsuoyoutiaojian'), () => this.setGroups([], true)),
    );
    this.list = h('div', `lm-conditions-list ${prefix}_filter-dialog-groupList`).el;
    this.el = h('div', 'lm-conditions').children(bar, this.list).el;
    this.setGroups(options.groups);
  }

  /** A copy of the conditions as they are now. */
  getGroups(): ConditionGroup[] {
    return this.groups.map(({ record }) => deepCopy(record));
  }

  setGroups(groups: readonly ConditionGroup[], isByUser = false): void {
    this.release();
    this.groups = (Array.isArray(groups) ? groups : []).map((group) => {
      const params = Array.isArray(group.params) ? group.params : [];
      return this.createGroup({ ...deepCopy(group), logic: group.logic ?? 1, params: params.map(this.complete) });
    });
    this.draw();
    if (isByUser) this.report();
  }

  /** Offers other fields. What is chosen stays, also when it is no longer among them. */
  setFields(fields: readonly ConditionField[]): void {
    this.options.fields = fields;
    for (const row of this.groups.flatMap(({ rows }) => rows)) row.render();
  }

  destroy(): void {
    this.release();
    this.el.remove();
  }

  private release(): void {
    for (const widget of [...this.groups.flatMap(({ rows }) => rows), ...this.joins.splice(0)]) widget.destroy();
    this.groups = [];
  }

  /** A stored condition with all that a row needs. A comparison that its kind of value lacks gives way to the first. */
  private readonly complete = (stored: Condition): Condition => {
    const { template, fields, operators, t } = this.options;
    const condition: Condition = { ...template(stored.column), ...deepCopy(stored) };
    const own = fields.find(({ value }) => value === condition.column)?.dataType;
    const { dataType } = stored as { dataType?: unknown };
    const type = valueKind(stored.data_type) ?? valueKind(dataType) ?? own ?? FieldType.text;
    const offered = operators?.(type) ?? operatorsOf(type, t);
    condition.data_type = type;
    if (!offered.some(({ value }) => value === Number(condition.type))) {
      condition.type = defaultOperator(this.options, type, condition);
    }
    condition.type = Number(condition.type);
    if (type !== FieldType.date || !('date_type' in condition)) condition.value ??= '';
    return condition;
  };

  private createGroup(record: ConditionGroup): Group {
    const group: Group = { record, rows: [] };
    group.rows = record.params.map((condition) => this.createRow(group, condition));
    return group;
  }

  private createRow(group: Group, condition: Condition): ConditionRow {
    const row = new ConditionRow({
      editor: this.options,
      condition,
      operands: this.operands,
      onChange: () => this.report(),
      onAdd: () => this.addCondition(group, row),
      onDelete: () => this.removeCondition(group, row),
    });
    return row;
  }

  private newCondition(): Condition {
    const { fields, template } = this.options;
    return this.complete(template(fields.length === 1 ? fields[0]!.value : undefined));
  }

  private addGroup(): void {
    const group = this.createGroup({ logic: 1, params: [this.newCondition()] });
    this.groups.push(group);
    this.draw();
    group.rows[0]!.focus();
    this.report();
  }

  private addCondition(group: Group, after: ConditionRow): void {
    const place = group.rows.indexOf(after) + 1;
    const condition = this.newCondition();
    const row = this.createRow(group, condition);
    group.record.params.splice(place, 0, condition);
    group.rows.splice(place, 0, row);
    this.draw();
    row.focus();
    this.report();
  }

  private removeCondition(group: Group, row: ConditionRow): void {
    const place = group.rows.indexOf(row);
    group.record.params.splice(place, 1);
    group.rows.splice(place, 1);
    row.destroy();
    if (group.rows.length === 0) this.groups.splice(this.groups.indexOf(group), 1);
    this.draw();
    const next = group.rows[place] ?? group.rows.at(-1);
    if (next) next.focus();
    else this.el.querySelector('button')?.focus();
    this.report();
  }

  /** Puts groups and rows in their order, with a choice before each group but the first of how it joins. */
  private draw(): void {
    for (const join of this.joins.splice(0)) join.destroy();
    const { prefix } = this.options;
    const parts = this.groups.flatMap((group, place) => {
      group.rows.forEach((row, index) => {
        row.setJoined(index < group.rows.length - 1);
      });
      const box = h('div', cls('lm-conditions-group', `${prefix}_filter-params`));
      const rows = box.children(...group.rows.map(({ el }) => el)).el;
      return place === 0 ? [rows] : [this.renderJoin(group.record), rows];
    });
    this.list.replaceChildren(...parts);
  }

  private renderJoin(group: ConditionGroup): HTMLElement {
    const { prefix } = this.options;
    const holder = h('div', `${prefix}_filter-Logic_item`);
    const select = new LmSelect<number>(holder.el, {
      options: logicsOf(this.options).map(({ name, value }) => ({ label: name, value })),
      value: group.logic ?? 1,
      size: 'small',
      onChange: (logic) => {
        group.logic = logic;
        this.report();
      },
    });
    this.joins.push(select);
    return h('div', `lm-conditions-join ${prefix}_filter-Logic`).child(holder).el;
  }

  private report(): void {
    this.options.onChange?.(this.getGroups());
  }
}
