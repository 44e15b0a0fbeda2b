/*
 * Lets the conditional formats of one cell be edited as a list and stores them on confirmation.
 * RuleList replaces its array and rules on each change instead of altering them, so the rules the
 * cell had at the start stay intact for the comparison in openWarnings. The index current ties the
 * parts together: show draws the list and loads that rule into the form, and change merges edits
 * into it. Conditions and styles have dialogs of their own, whose answers go through change and
 * then show.
 */
import { isEqual } from 'lodash';
import type { SheetCell, WarnRule } from '../../../../contracts/sheet';
import { FieldType } from '../../../../contracts/widget';
import { cellName } from '../../../../kernel/cells/addresses';
import { valueKind } from '../../../../kernel/conditions';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, icon, PLUS_OUTLINED_SVG } from '../../../../widgets/base/icons';
import { displayText } from '../../../../widgets/base/texts';
import { LmButton } from '../../../../widgets/button/LmButton';
import { getColumnsDict, getDataCell } from '../../../grid/designer/cells';
import { formulaOf, withFormulaType } from '../../../grid/model/formulaTypes';
import type { DesignHost, Row, SettingsForm } from '../../contracts';
import { isNumberField } from '../../engine/bindings';
import { setCells } from '../../engine/commands';
import { styleText, warningStyle } from '../../formats/styleText';
import { openDialog } from '../../openDialog';
import { settingsForm } from '../../settings';
import { createFilterDescribe, groupsOf, openConditions } from '../conditions/conditions';
import { askStyle, shownStyle } from './warningStyle';

const NAME = 'lm-report-rules';

const SCOPES = [
  { name: '单元格', value: 1 },
  { name: '整行', value: 2 },
  { name: '整列', value: 3 },
];
/** Older records have other codes for rows and columns. */
const scopeOf = ({ act_on }: WarnRule) => ({ 4: 2, 5: 3 })[Number(act_on)] ?? (Number(act_on) || 1);

/**
 * For a bound cell the field decides; the cell's own type counts only without one.
 */
const isNumberCell = ({ binding, dataType }: Partial<SheetCell>): boolean =>
  binding?.field ? isNumberField(binding) : dataType === 'number';

/**
 * The cells whose values conditions may compare: the bound ones of the sheet, and of the row that the rules belong to also
 * its formulas and the cell itself.
 */
function cellFields(host: DesignHost, own: CellPlace) {
  const { data } = host.spreadSheet.sheet;
  const bound = boundFields(host);
  // Walks all columns of the row, since the cell with the rules has to be offered even if it has
  // no content yet.
  const others = Array.from({ length: data.cols.len }, (_, ci) => ({ ci, cell: data.getCell(own.ri, ci) }))
    .filter(({ ci, cell }) => ci === own.ci || formulaOf(cell?.text))
    .map(({ ci, cell }) => {
      const name = cellName(own.ri, ci);
      const type = cell && withFormulaType(data, own.ri, ci, cell).dataType;
      // Uses the type after its formula is taken into account, and text where there is none.
      const dataType = valueKind(type) ?? FieldType.text;
      return { name, label: name, value: `${own.ri}:${ci}`, dataType };
    });
  // The cell itself may be bound and so be in both lists; the bound entry is kept and each value
  // stays unique.
  return [...bound, ...others.filter(({ value }) => !bound.some((field) => field.value === value))];
}

function boundFields(host: DesignHost) {
  const { data } = host.spreadSheet.sheet;
  return getDataCell(data).map(({ label, value, data_type }) => {
    // Splits a value such as "4:2" into row 4 and column 2, the same form that cellFields builds.
    const [row = 0, column = 0] = value.split(':').map(Number);
    const { source, field } = data.getCell(row, column)?.binding ?? {};
    // Prefers the label of the field; a cell without source and field keeps the label it came
    // with.
    const name = source && field ? host.fieldLabel(source, field) : label;
    return { name, label: name, value, dataType: data_type };
  });
}

interface CellPlace {
  ri: number;
  ci: number;
}

/** A text that a dialog of its own edits. */
function editedText(text: string, title: string, edit: () => void): ElementWrapper {
  const el = h('div', `${NAME}-text`).children(h('output').innerText(text || displayText('未设置')));
  // Every such button reads the same, so the label tells assistive technology what it edits.
  new LmButton(el.el, { size: 'small', children: displayText('设置'), onClick: edit }).rootElement.setAttribute(
    'aria-label',
    displayText(title),
  );
  return el;
}

/** The rules of one cell, of which the first that holds gives its style. It works on a copy. */
class RuleList {
  readonly el = h('div', NAME).el;
  private readonly list = h('ul').attr('aria-label', displayText('条件格式')).el;
  private readonly note = h('p').innerText(displayText('还没有条件格式')).el;
  private readonly form: SettingsForm<WarnRule>;
  private readonly add: LmButton;
  /**
   * Index into rules, or -1 once show finds the list empty.
   */
  private current = 0;

  private readonly fields: ReturnType<typeof cellFields>;

  constructor(
    host: DesignHost,
    place: CellPlace,
    private readonly cell: SheetCell | null,
    public rules: readonly WarnRule[],
  ) {
    // Needed before the form is made, because the condition row describes its rule with these
    // fields.
    this.fields = cellFields(host, place);
    // Edits in the form are merged without a redraw, as the list shows only names and the form
    // already has the new value.
    this.form = settingsForm(this.rows(), (part) => this.change(part));
    const side = h('div', `${NAME}-side`).child(this.list).el;
    this.add = new LmButton(side, {
      type: 'dashed',
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: displayText('添加条件'),
      onClick: () => this.addRule(),
    });
    this.el.append(side, this.form.el, this.note);
    this.show();
  }

  /**
   * The two controls of their own take their text from the current rule when they are created, not
   * from a value that is passed in.
   */
  private rows(): Row<WarnRule>[] {
    const condition = () =>
      editedText(this.describe(this.rules[this.current], displayText), '设置条件', () => this.editCondition());
    const style = () =>
      editedText(shownStyle(this.rules[this.current]?.stylesConfig), '样式设置', () => void this.editStyle());
    return [
      { key: 'act_on', label: '作用范围', control: { kind: 'radio', options: () => SCOPES } },
      { key: 'filter', label: '条件', control: { kind: 'own', create: condition } },
      { key: 'stylesConfig', label: '样式', control: { kind: 'own', create: style } },
    ];
  }

  /**
   * Without say the result is the text stored as cond_str; the form passes displayText to show it
   * in the language of the page.
   */
  private describe(rule: WarnRule | undefined, say?: (text: string) => string): string {
    return createFilterDescribe(groupsOf(rule?.filter), getColumnsDict(this.fields), say, this.fields);
  }

  private show(): void {
    // After the last of three rules is removed, 2 becomes 1. With no rules it becomes -1, which
    // finds no rule, so the form is hidden and the note appears.
    this.current = Math.min(this.current, this.rules.length - 1);
    this.list.replaceChildren(...this.rules.map((rule, place) => this.item(rule, place)));
    const rule = this.rules[this.current];
    this.form.el.hidden = !rule;
    this.note.hidden = Boolean(rule);
    // Loads a copy with the scope in today's codes: 4 is shown as 2. The rule keeps its old code
    // until the scope is edited.
    if (rule) this.form.load({ ...rule, act_on: scopeOf(rule) });
  }

  private item({ name }: WarnRule, place: number): HTMLElement {
    const choose = h('button').attr({ type: 'button', 'aria-current': String(place === this.current) });
    choose.innerText(name ?? '').on('click', () => {
      this.current = place;
      this.show();
    });
    const remove = h('button')
      .attr({ type: 'button', title: displayText('删除') })
      .child(icon(CLOSE_OUTLINED_SVG));
    remove.on('click', () => {
      // Removes by position, as names may repeat.
      this.rules = this.rules.filter((_, other) => other !== place);
      // The rule that moves up becomes the current one; behind the end, show steps back to the
      // last.
      this.current = place;
      this.show();
    });
    return h('li').children(choose, remove).el;
  }

  private change(part: Partial<WarnRule>): void {
    // Makes a new array with a new object for the current rule. With an index of -1 nothing
    // matches and nothing changes.
    this.rules = this.rules.map((rule, place) => (place === this.current ? { ...rule, ...part } : rule));
  }

  private addRule(): void {
    const title = displayText('条件');
    // Numbers continue after the highest in use: with 条件1 and 条件3 the next is 条件4. Other names
    // count as 0, so a first rule gets 1.
    const numbers = this.rules.map(({ name }) => Number(name?.startsWith(title) && name.slice(title.length)) || 0);
    // Set before the array grows, so it points to the rule that is about to be appended.
    this.current = this.rules.length;
    this.rules = [...this.rules, { name: `${title}${Math.max(0, ...numbers) + 1}`, act_on: 1 }];
    this.show();
    // The rule is already in the list by now, so dismissing the conditions leaves it there without
    // a filter.
    this.editCondition();
  }

  private editCondition(): void {
    const groups = groupsOf(this.rules[this.current]?.filter);
    const { fields } = this;
    openConditions('设置条件', { groups, fields, dataType: FieldType.text }, (params) => {
      const filter = { logic: 1, params };
      // The description is stored beside the filter and made from the same params, so the two
      // always change together.
      this.change({ filter, cond_str: this.describe({ filter }) });
      this.show();
    });
  }

  private async editStyle(): Promise<void> {
    const settings = await askStyle(this.rules[this.current]?.stylesConfig, isNumberCell(this.cell ?? {}));
    // Nothing to write if the dialog was dismissed or left as it was.
    if (!settings) return;
    // The style and its text are written in one step for the same reason as a filter and its
    // description.
    this.change({ stylesConfig: warningStyle(settings), style_str: styleText(settings) });
    this.show();
  }

  destroy(): void {
    this.form.destroy();
    this.add.destroy();
  }
}

/** Asks when the first selected cell looks different, and how. */
export function openWarnings(host: DesignHost): void {
  const selected = host.selected();
  if (!selected) return;
  const { cell, name, range } = selected;
  const { sri, sci } = range;
  // A cell without rules starts from an empty list, so confirming it untouched compares as equal.
  const known = cell?.warn ?? [];
  const list = new RuleList(host, { ri: sri, ci: sci }, cell, known);
  openDialog({
    title: `条件格式【${name}】`,
    width: 680,
    content: list.el,
    onOk: () => {
      const { rules } = list;
      // Compared by content, so changes that were taken back don't count as an edit.
      if (!isEqual(rules, known)) {
        // The range is narrowed to the first cell even if more are selected. The copy gives the
        // cell an array of its own.
        host.edit((data) => setCells(data, { sri, sci, eri: sri, eci: sci }, { warn: [...rules] }));
      }
    },
    closed: () => list.destroy(),
  });
}
