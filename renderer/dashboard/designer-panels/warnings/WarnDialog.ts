import { iconButton } from '../../../widgets/button/iconButton';
import './warnings.css';
import { levelsOf } from '../../../charts/core/data/columns';
import type { Condition } from '../../../contracts/condition';
import type { BoundField, WarningRule } from '../../../contracts/widget';
import type { PlainRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import { isTable } from '../../table';
import { groupsOfRule, plainCondition } from '../../table/rules/conditions';
import { editConditions } from '../conditions/dialogs';
import { groupsIn, normalizeParam } from '../conditions/params';
import type { PanelContext } from '../contracts';
import { openDialog } from '../openDialog';
import { cssPrefix, t } from '../toolkit';
import { editEffect, FIRST_COLOUR } from './effect';
import { conditionText, effectText } from './summary';
import { tableLook } from './tableWarn';

const NAME = `${cssPrefix}-warnings`;

interface Setup {
  rules: readonly (WarningRule | null)[];
  context: PanelContext;
  /** Hears of each change, so that the preview can follow. */
  changed(rules: WarningRule[]): void;
}

const nameAt = (place: number): string => t('tiaojianhao', { number: place + 1 });

/** The rules of a measure as tabs, beside the one that is edited. */
class WarnDialog {
  readonly el = h('div', NAME).el;
  rules: WarningRule[];
  private active = 0;
  private readonly tabs = h('div', `${NAME}_tabs`).attr('role', 'tablist');
  private readonly card = h('div', `${NAME}_card`).attr('role', 'tabpanel');
  private readonly actions: LmButton[];
  private parts: { destroy(): void }[] = [];
  private readonly fields: readonly BoundField[];
  private readonly isTable: boolean;

  constructor(private readonly setup: Setup) {
    const { rules, context } = setup;
    const { indexs, columns } = context.fields();
    this.fields = [...indexs.flatMap(levelsOf), ...columns];
    this.isTable = isTable(context.chart?.type);
    this.rules = rules.flatMap((rule) => {
      if (!rule) return [];
      const { _filter, conditions: _, filter: _older, params: _oldest, logic: _join, ...own } = rule as PlainRecord;
      const complete = (condition: Condition) => normalizeParam(plainCondition({ ...condition }), this.fields);
      const look: WarningRule = this.isTable ? tableLook(own) : own;
      return [{ ...look, conditions: groupsIn(_filter ?? groupsOfRule({ ...rule }), complete) }];
    });
    const side = h('div', `${NAME}_side`).child(this.tabs);
    const action = (text: string, onClick: () => void, more = {}) =>
      new LmButton(side.el, { children: text, size: 'small', block: true, onClick, ...more });
    this.actions = [
      action(t('tianjiatiaojian'), () => this.add(), { icon: icon(PLUS_OUTLINED_SVG) }),
      action(t('qingkongsuoyoutiaojian'), () => this.set([], 0), { type: 'text' }),
    ];
    this.el.append(side.el, this.card.el);
    this.draw();
  }

  destroy(): void {
    for (const part of [...this.actions, ...this.parts]) part.destroy();
  }

  private set(rules: readonly WarningRule[], active: number): void {
    this.rules = rules.map((rule, place) => ({ ...rule, name: nameAt(place) }));
    this.active = active;
    this.draw();
    this.setup.changed(this.rules);
  }

  private add(): void {
    const rule: WarningRule = { conditions: [], styleEffect: { type: 2, color: FIRST_COLOUR } };
    this.set([...this.rules, { ...rule, ...(this.isTable && { scope: 'cell' }) }], this.rules.length);
  }

  private remove(place: number): void {
    const active = place <= this.active ? Math.max(this.active - 1, 0) : this.active;
    this.set(this.rules.toSpliced(place, 1), active);
  }

  /** Of the shown rule. */
  private change(change: Partial<WarningRule>): void {
    this.rules = this.withChange(change);
    this.setup.changed(this.rules);
  }

  private withChange(change: Partial<WarningRule>): WarningRule[] {
    return this.rules.with(this.active, { ...this.rules[this.active]!, ...change });
  }

  private draw(): void {
    this.tabs.el.replaceChildren(...this.rules.map((rule, place) => this.createTab(rule, place)));
    this.drawCard();
  }

  private createTab({ conditions = [] }: WarningRule, place: number): HTMLElement {
    const isActive = place === this.active;
    const name = nameAt(place);
    const title = conditions.length === 0 ? t('wutiaojian') : '';
    const tab = h('button', `${NAME}_tab`)
      .attr({ type: 'button', role: 'tab', 'aria-selected': isActive, title })
      .children(name, title && h('small').innerText(title))
      .on('click', () => {
        this.active = place;
        this.draw();
      });
    const remove = iconButton(CLOSE_OUTLINED_SVG, `${t('shanchu')} ${name}`, () => this.remove(place));
    return h('div', `${NAME}_row`).active(isActive, `${NAME}_row-active`).children(tab, remove).el;
  }

  private drawCard(): void {
    for (const part of this.parts.splice(0)) part.destroy();
    this.card.el.replaceChildren();
    const rule = this.rules[this.active];
    if (!rule) return;
    const { scope, conditions = [], styleEffect = {} } = rule;
    if (this.isTable) {
      const place = h('div', `${NAME}_part`).child(h('h4').innerText(t('zuoyongfanwei')));
      this.card.child(place);
      this.parts.push(
        new LmRadioGroup<string>(place.el, {
          label: t('zuoyongfanwei'),
          size: 'small',
          value: scope === 'row' ? 'row' : 'cell',
          options: [
            { value: 'cell', label: t('danyuange') },
            { value: 'row', label: t('zhengxing') },
          ],
          onChange: (next) => this.change({ scope: next }),
        }),
      );
    }
    this.drawPart(t('tiaojian'), conditionText(conditions, this.fields) || t('wutiaojian'), t('bianjitiaojian'), () =>
      this.ask('conditions', (tried) => editConditions(conditions, this.fields, tried)),
    );
    this.drawPart(t('xiaoguo'), effectText(styleEffect) || t('wushezhi'), t('bianjixiaoguo'), () =>
      this.ask('styleEffect', (tried) => editEffect(styleEffect, this.setup.context, tried)),
    );
  }

  private drawPart(title: string, text: string, action: string, onClick: () => void): void {
    const head = h('div', `${NAME}_head`).child(h('h4').innerText(title));
    this.parts.push(new LmButton(head.el, { children: action, size: 'small', type: 'link', onClick }));
    this.card.child(h('div', `${NAME}_part`).children(head, h('p', `${NAME}_text`).innerText(text)));
  }

  /** Edits a part of the rule in a dialog of its own, which the preview follows. */
  private async ask<Part extends 'conditions' | 'styleEffect'>(
    part: Part,
    dialog: (tried: (value: WarningRule[Part]) => void) => Promise<WarningRule[Part] | null>,
  ): Promise<void> {
    const value = await dialog((tried) => this.setup.changed(this.withChange({ [part]: tried })));
    if (!value) {
      this.setup.changed(this.rules);
      return;
    }
    this.change({ [part]: value });
    this.tabs.el.children[this.active]!.replaceWith(this.createTab(this.rules[this.active]!, this.active));
    this.drawCard();
  }
}

/** Asks which values of a measure are marked, and how. Null means cancelled. */
export function editWarnings(setup: Setup): Promise<WarningRule[] | null> {
  const dialog = new WarnDialog(setup);
  return openDialog({
    title: t('tianjiayujing'),
    width: 600,
    content: dialog.el,
    isBeside: true,
    read: () => dialog.rules,
    end: () => dialog.destroy(),
  });
}
