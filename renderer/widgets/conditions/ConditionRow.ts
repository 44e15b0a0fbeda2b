/*
 * Draws and edits one condition record in place: which field it reads, how that field is read, the
 * operator, the operand and the word that joins the next condition. A choice goes through a change
 * method that updates the record, calls `onChange`, and redraws the cells when the choice affects
 * which cells are needed. Dates take a way of their own through `OperandStore`, which decides in
 * which keys of the record they are kept. The widgets sit in a map under the names of their cells,
 * so that a redraw can destroy them and return the focus.
 */
import type { Condition } from '../../contracts/condition';
import { FieldType } from '../../contracts/widget';
import type { CleanHtml } from '../../kernel/html/markup';
import { cls } from '../base/cls';
import { type ElementWrapper, h } from '../base/h';
import { DELETE_OUTLINED_SVG, PLUS_OUTLINED_SVG } from '../base/icons';
import { iconButton } from '../button/iconButton';
import { LmSelect } from '../select/LmSelect';
import type { ConditionEditorOptions, ConditionField } from './ConditionEditor';
import { DATE_FIELDS, type OperandStore } from './operand';
import { kindsOf, type Named, needsOperand, operatorsOf } from './operators';
import { createValueCell } from './valueCell';

interface ConditionRowOptions {
  editor: ConditionEditorOptions;
  /** The record that the row edits. */
  condition: Condition;
  /**
   * Reads and writes date operands, and empties the operand of any kind when the comparison
   * changes.
   */
  operands: OperandStore;
  /**
   * Called after the record has been changed, so a listener can read the new state from it.
   */
  onChange: () => void;
  onAdd: () => void;
  onDelete: () => void;
}

/** What says how a condition compares. All else in a record names its field. */
const COMPARISON = new Set<string>(['data_type', 'type', 'value', 'logic', ...DATE_FIELDS]);

const optionsOf = <Value>(list: readonly Named<Value>[]) => list.map(({ name, value }) => ({ label: name, value }));

/** One condition: the field, how it is read, the comparison, what with, and how the next condition joins. */
export class ConditionRow {
  readonly el: HTMLElement;
  private readonly cells = h('div', 'lm-conditions-cells');
  /**
   * Stands outside `cells`, so a redraw of the cells leaves it and its select in place.
   */
  private readonly joins: ElementWrapper;
  /**
   * Keyed by the `data-cell` name. Each widget here has to be destroyed by the row, either at a
   * redraw or in `destroy`.
   */
  private readonly widgets = new Map<string, { focus(): void; destroy(): void }>();

  constructor(private readonly options: ConditionRowOptions) {
    const { editor, onAdd, onDelete } = options;
    const button = (name: string, text: string, drawing: CleanHtml, onClick: () => void) =>
      iconButton(drawing, text, onClick).addClass(`${editor.prefix}_filter-params_item_${name}`);
    this.joins = this.cell('logic');
    this.el = h('div', cls('lm-conditions-row', `${editor.prefix}_filter-paramsItem`)).children(
      this.cells,
      this.joins,
      button('add', editor.t('tianjiatiaojian'), PLUS_OUTLINED_SVG, onAdd),
      button('delete', editor.t('shanchutiaojian'), DELETE_OUTLINED_SVG, onDelete),
    ).el;
    this.select('logic', this.joins, {
      list: logicsOf(editor),
      value: options.condition.logic ?? 1,
      onChoose: (logic) => this.change({ logic }),
    });
    this.render();
  }

  /** Whether another condition follows, which this one can join. */
  setJoined(isJoined: boolean): void {
    // Hidden by visibility and not by display, so the cell keeps its room and the buttons after it
    // do not move.
    this.joins.el.style.visibility = isJoined ? '' : 'hidden';
  }

  /** Draws the cells anew. The keyboard stays in the one that it was in. */
  render(): void {
    const { editor, condition } = this.options;
    // Has to be read before the widgets are destroyed, because removing the focused element loses
    // the focus.
    const focused = this.cells.el.querySelector(':scope > :focus-within')?.getAttribute('data-cell');
    for (const [name, widget] of this.widgets) {
      // The join is built once, in the constructor, and nothing here would build it again.
      if (name === 'logic') continue;
      widget.destroy();
      this.widgets.delete(name);
    }
    this.cells.el.replaceChildren();
    const type = condition.data_type as FieldType;
    this.renderField();
    // Without `editor.kinds` the select is disabled and only shows how the field is read.
    this.select('data_type', this.add('data_type'), {
      list: editor.kinds ?? kindsOf(editor.t),
      value: type,
      isFixed: !editor.kinds,
      onChoose: (kind) => this.changeKind(kind),
    });
    this.select('type', this.add('type'), {
      list: editor.operators?.(type) ?? operatorsOf(type, editor.t),
      value: Number(condition.type),
      onChoose: (code) => this.changeOperator(code),
    });
    if (needsOperand(type, Number(condition.type))) {
      if (type === FieldType.date) {
        this.renderDate();
      } else {
        // Saves without a redraw, so the input in which the author is typing is not replaced at
        // every edit.
        const write = (value: string | number) => this.change({ value });
        this.renderValue(type, condition.value, write);
      }
    } else {
      // The cell stays, but without a widget, for operators such as "is empty". A focus that was
      // on the old value is then dropped by the `?.` below.
      this.add('value');
    }
    if (focused) this.widgets.get(focused)?.focus();
  }

  focus(): void {
    (this.widgets.get('column') ?? this.widgets.get('type'))?.focus();
  }

  destroy(): void {
    // Includes the join, which `render` skips.
    for (const widget of this.widgets.values()) widget.destroy();
    this.el.remove();
  }

  private renderField(): void {
    const { editor, condition } = this.options;
    const { column = '', showName } = condition;
    // A new array, since a missing field may be pushed to it and `editor.fields` must not gain
    // that entry.
    const list: Named<string>[] = editor.fields.map(({ name, value }) => ({ name, value }));
    // A field that is gone stays to be seen until the author chooses another one.
    if (column && !list.some(({ value }) => value === column)) list.push({ name: showName || column, value: column });
    this.select('column', this.add('column'), {
      list,
      value: column || undefined,
      isFixed: editor.fields.length <= 1,
      hasSearch: true,
      onChoose: (chosen) => this.changeField(editor.fields.find(({ value }) => value === chosen)),
    });
  }

  private renderDate(): void {
    const { editor, condition, operands } = this.options;
    const { relativeDates } = editor;
    const operand = operands.readDate(condition);
    // `writeDate` removes the earlier date keys before it sets the new ones, so a fixed and a
    // relative date never remain side by side.
    const write = (value: string, isRelative: boolean) => {
      operands.writeDate(condition, { isRelative, value });
      this.options.onChange();
    };
    if (relativeDates?.length) {
      this.select('date_type', this.add('date_type'), {
        list: [
          { name: editor.t('gudingriqi'), value: false },
          { name: editor.t('dongtairiqi'), value: true },
        ],
        value: operand.isRelative,
        onChoose: (isRelative) => {
          // A switch to relative dates takes the first one on offer at once. A switch back to a
          // fixed date starts with an empty text, since a code is no date.
          write(isRelative ? relativeDates[0]!.value : '', isRelative);
          // The value cell changes between a select and a date picker, so it has to be rebuilt.
          this.render();
        },
      });
    }
    if (operand.isRelative && relativeDates) {
      this.select('value', this.add('value'), {
        list: relativeDates,
        value: operand.value,
        onChoose: (code) => write(code, true),
      });
    } else {
      this.renderValue(FieldType.date, operand.value, (value) => write(String(value), false));
    }
  }

  private renderValue(type: FieldType, value: unknown, onChange: (value: string | number) => void): void {
    const { t } = this.options.editor;
    this.widgets.set('value', createValueCell(this.add('value').el, { type, value, t, onChange }));
  }

  /** What the author has set stays as far as the new field is read in the same way. */
  private changeField(field: ConditionField | undefined): void {
    // Nothing is found when the choice is the vanished field that `renderField` added to the list.
    // The record then stays as it is.
    if (!field) return;
    const { condition, editor, operands } = this.options;
    const fresh = editor.template(field.value);
    // Takes from the template only the keys that name the field. The author's operator, operand
    // and join are held back from being overwritten.
    const names = Object.entries(fresh).filter(([key]) => !COMPARISON.has(key));
    Object.assign(condition, Object.fromEntries(names), { column: field.value });
    // From one number field to another, "greater than 100" keeps its operator 3 and its value 100.
    // From a number field to a text field both are replaced, as the codes mean other things there.
    if (field.dataType !== condition.data_type) {
      Object.assign(condition, { data_type: field.dataType, type: defaultOperator(editor, field.dataType, fresh) });
      // Comes after the assignment, because `clear` reads the new `data_type` and `type` to choose
      // what an empty operand looks like.
      operands.clear(condition);
    }
    this.options.onChange();
    this.render();
  }

  /**
   * Starts the comparison over even though the field is the same, since operators and operands of
   * one kind do not fit another.
   */
  private changeKind(kind: FieldType): void {
    const { condition, editor, operands } = this.options;
    const fresh = editor.template(condition.column);
    Object.assign(condition, { data_type: kind, type: defaultOperator(editor, kind, fresh) });
    operands.clear(condition);
    this.options.onChange();
    this.render();
  }

  private changeOperator(code: number): void {
    const { condition, operands } = this.options;
    const type = condition.data_type as FieldType;
    // Has to be asked before `condition.type` is overwritten.
    const hadOperand = needsOperand(type, Number(condition.type));
    condition.type = code;
    // The operand goes only when the need for one changes. For a number, going from 3 (greater) to
    // 5 (less) keeps the 100, while going to 7 (empty) clears it.
    if (hadOperand !== needsOperand(type, code)) operands.clear(condition);
    this.options.onChange();
    this.render();
  }

  /**
   * For edits that leave the set of cells as it is: it saves and reports, but does not redraw.
   */
  private change(values: Partial<Condition>): void {
    Object.assign(this.options.condition, values);
    this.options.onChange();
  }

  private cell(name: string): ElementWrapper {
    const { prefix } = this.options.editor;
    const classes = `lm-conditions-cell lm-conditions-${name} ${prefix}_filter-params_item`;
    return h('div', classes).attr('data-cell', name);
  }

  private add(name: string): ElementWrapper {
    const cell = this.cell(name);
    this.cells.child(cell);
    return cell;
  }

  /**
   * Registers the select under `name`, where `render`, `focus` and `destroy` find it. A name used
   * twice would replace the earlier entry without destroying its widget.
   */
  private select<Value>(
    name: string,
    cell: ElementWrapper,
    { list, value, isFixed, hasSearch, onChoose }: Choice<Value>,
  ) {
    const select = new LmSelect<Value>(cell.el, {
      options: optionsOf(list),
      value,
      size: 'small',
      disabled: isFixed,
      showSearch: hasSearch && !isFixed,
      placeholder: name === 'column' ? this.options.editor.t('xuanzeziduan') : '',
      onChange: (chosen) => {
        // An undefined choice is not passed on, so `onChoose` gets a real value of the list.
        if (chosen !== undefined) onChoose(chosen);
      },
    });
    this.widgets.set(name, select);
  }
}

interface Choice<Value> {
  list: readonly Named<Value>[];
  value: Value | undefined;
  isFixed?: boolean;
  hasSearch?: boolean;
  onChoose: (value: Value) => void;
}

/**
 * Shared with the wording of conditions in `words.ts`, so the editor and the summary name the
 * joins alike.
 */
export const logicsOf = ({ t }: Pick<ConditionEditorOptions, 't'>): Named<number>[] => [
  { name: t('bingqie'), value: 1 },
  { name: t('huozhe'), value: 2 },
];

/** The comparison with which a condition on such values begins. */
export function defaultOperator(editor: ConditionEditorOptions, type: FieldType, template: Condition): number {
  const offered = editor.operators?.(type) ?? operatorsOf(type, editor.t);
  // The template's operator counts only for the template's own kind. For another kind NaN stands
  // in, which equals no code, so the first operator on offer is taken. An `editor.operators` list
  // must therefore not be empty.
  const wanted = Number(template.data_type) === type ? Number(template.type) : Number.NaN;
  return offered.some(({ value }) => value === wanted) ? wanted : offered[0]!.value;
}
