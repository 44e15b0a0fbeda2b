import { iconButton } from '../../../widgets/button/iconButton';
import './tables.css';
import type { BoundField } from '../../../contracts/widget';
import type { PlainRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { DELETE_OUTLINED_SVG, icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { openDialog } from '../openDialog';
import { cssPrefix, t } from '../toolkit';

/** What holds for some columns of a table: for "all", for a list of fields, or for the columns that a text names. */
export interface ColumnRule extends PlainRecord {
  name?: string;
  columns?: unknown;
}

interface Setup<Rule extends ColumnRule> {
  title: string;
  addLabel: string;
  clearLabel: string;
  fields: readonly BoundField[];
  rules: readonly Rule[];
  /** A new rule, which gets its fields from the author. */
  create(rules: readonly Rule[]): Rule;
  /** The cells that say what the rule does. Each change gives the next rule. */
  cells(rule: Rule, place: HTMLElement, change: (change: Partial<Rule>) => void): { destroy(): void }[];
  changed(rules: Rule[]): void;
}

const isOfText = ({ columns }: ColumnRule): boolean => columns !== 'all' && !Array.isArray(columns);

/**
 * The rules in the order in which tables read them, where the last one for a column holds. What the author has changed comes
 * after the columns that were dragged by hand. A rule for all columns leaves those their own that have one.
 */
export function arrangeRules<Rule extends ColumnRule>(before: readonly Rule[], after: readonly Rule[]): Rule[] {
  const kept = after.filter((rule) => before.includes(rule));
  const changed = after.filter((rule) => !before.includes(rule));
  const dragged = kept.findLastIndex(isOfText) + 1;
  const ofAll = changed.filter(({ columns }) => columns === 'all');
  return [
    ...kept.slice(0, dragged),
    ...ofAll,
    ...kept.slice(dragged),
    ...changed.filter((rule) => !ofAll.includes(rule)),
  ];
}

/** The first name with a number that no rule has. */
export function freeName(rules: readonly ColumnRule[], nameOf: (number: number) => string): string {
  const names = new Set(rules.filter((rule) => !isOfText(rule)).map(({ name }) => name));
  let number = 1;
  while (names.has(nameOf(number))) number++;
  return nameOf(number);
}

const NAME = `${cssPrefix}-columnRules`;

/** Asks what holds for which columns. Null means cancelled. */
export function editColumnRules<Rule extends ColumnRule>(setup: Setup<Rule>): Promise<Rule[] | null> {
  const { title, addLabel, clearLabel, fields, create, cells } = setup;
  let rules = [...setup.rules];
  const rows = new Map<HTMLElement, { destroy(): void }[]>();
  const read = () => arrangeRules(setup.rules, rules);
  const set = (next: Rule[]) => {
    rules = next;
    setup.changed(read());
  };
  const options = fields.map((field) => ({ label: field.name, value: field.uuid }));
  const list = h('div', `${NAME}_rows`);

  const end = (row: HTMLElement) => {
    for (const part of rows.get(row) ?? []) part.destroy();
    rows.delete(row);
    row.remove();
  };

  const show = (first: Rule) => {
    let rule = first;
    const change = (over: Partial<Rule>) => {
      const next = { ...rule, ...over };
      const place = rules.indexOf(rule);
      rule = next;
      set(rules.with(place, next));
    };
    const row = h('div', `${NAME}_row`);
    const isOfAll = rule.columns === 'all';
    const name = h('span', `${NAME}_name`).innerText(isOfAll ? t('quanbuziduan') : (rule.name ?? ''));
    const chosen = h('div', `${NAME}_fields`);
    const place = h('div', `${NAME}_cells`);
    const remove = iconButton(DELETE_OUTLINED_SVG, `${t('shanchu')} ${rule.name ?? ''}`, () => {
      end(row.el);
      set(rules.filter((one) => one !== rule));
    });
    list.child(row.children(name, chosen, place, isOfAll ? null : remove));
    const parts = cells(rule, place.el, change);
    if (!isOfAll) {
      parts.push(
        new LmSelect<string, 'multiple'>(chosen.el, {
          mode: 'multiple',
          size: 'small',
          label: t('qingxuanzeziduan'),
          placeholder: t('qingxuanzeziduan'),
          options,
          value: (rule.columns as unknown[]).map(String),
          onChange: (columns) => change({ columns } as Partial<Rule>),
        }),
      );
    }
    rows.set(row.el, parts);
  };

  const bar = h('div', `${NAME}_bar`);
  const buttons = [
    new LmButton(bar.el, {
      size: 'small',
      icon: icon(PLUS_OUTLINED_SVG),
      children: addLabel,
      onClick: () => {
        const rule = create(rules);
        set([...rules, rule]);
        show(rule);
      },
    }),
    new LmButton(bar.el, {
      size: 'small',
      type: 'text',
      children: clearLabel,
      onClick: () => {
        for (const row of rows.keys()) end(row);
        set(rules.filter(({ columns }) => !Array.isArray(columns)));
        for (const rule of rules) if (!isOfText(rule)) show(rule);
      },
    }),
  ];
  for (const rule of rules) if (!isOfText(rule)) show(rule);
  return openDialog({
    title,
    width: 600,
    content: h('div', NAME).children(bar, list).el,
    isBeside: true,
    read,
    end() {
      for (const row of rows.keys()) end(row);
      for (const button of buttons) button.destroy();
    },
  });
}
