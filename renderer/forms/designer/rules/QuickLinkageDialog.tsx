/*
 * Edits linkage rules, each made of conditions joined by and or or, and an effect on the field.
 * The dialog keeps the rules as a draft that is filled on opening, and the editor and its
 * condition rows report changes upward as new lists. On confirming, empty rules are dropped,
 * conditions without a field stop the closing and get marked, and the remaining rules are passed
 * on together with the reaction built from them. The layout for wide dialogs is defined here too
 * and shared with the other rule dialogs.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { AutoComplete, Button, Checkbox, Empty, Segmented, Select } from 'antd';
import isEqual from 'lodash/isEqual';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ReactionRule } from '../../../contracts/form';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { OrganisationPicker } from '../../../shell/ui/organisation/OrganisationPicker';
import { organisationKindOf } from '../../render/values/kind';
import type { Dependency, FieldOption } from './fields';
import {
  buildLinkageReaction,
  LINKAGE_EFFECTS,
  type LinkageCondition,
  type LinkageEffect,
  type LinkageRule,
  operatorsFor,
  takesOperand,
} from './linkage';
import './rules.css';

interface QuickLinkageDialogProps {
  open: boolean;
  initialRules: readonly LinkageRule[];
  fieldOptions: readonly FieldOption[];
  /** The names that the field's own rules give other fields. */
  known?: readonly Dependency[];
  onClose(): void;
  /**
   * May be called with an empty list, when the author removed the rules or left the starting one
   * as it was.
   */
  onOk(rules: LinkageRule[], reaction: ReactionRule | undefined): void;
}

/**
 * The height limit makes the body scroll inside the dialog, so the title and the buttons stay
 * within the window. The constant type keeps auto a literal, as style types ask for.
 */
export const WIDE_DIALOG = {
  width: 960,
  modalStyle: { top: 40 },
  bodyStyle: { padding: 12, maxHeight: 'calc(100vh - 200px)', overflowY: 'auto' },
} as const;

/** Rules in plain words: while these conditions hold, show this field. */
export function QuickLinkageDialog({ open, onClose, ...body }: QuickLinkageDialogProps) {
  const { t } = useTranslation('pages/formDesigner');
  const [rules, setRules] = useState<LinkageRule[]>([]);
  const [wasOpen, setWasOpen] = useState(false);
  /** From then on conditions without a field are marked. */
  const [isTried, setTried] = useState(false);
  // Runs on opening and on closing. The rules are copied only on opening, so later changes of the
  // initial rules don't replace edits, and a field without rules starts with one blank rule. The
  // error marks are cleared both times, so a new session doesn't begin with red inputs.
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setRules(body.initialRules.length ? [...body.initialRules] : [newRule()]);
    setTried(false);
  }
  return (
    <BasicModal
      {...WIDE_DIALOG}
      open={open}
      title={t('setting.reaction_quick_title')}
      onCancel={onClose}
      onOk={() => {
        // The rule with which the dialog begins may stay as it was.
        const kept = isEqual(rules, [newRule()]) ? [] : rules.filter(({ conditions }) => conditions.length > 0);
        // Checks the rules that are left after dropping those without conditions. One missing
        // field is enough to keep the dialog open, and from then on the marks follow the input and
        // vanish once a field is chosen.
        if (kept.some(({ conditions }) => conditions.some(({ source }) => !source))) return setTried(true);
        // The known names go along so that the builder of the reaction can take account of names
        // the field's rule already uses.
        body.onOk(kept, buildLinkageReaction(kept, { fields: body.fieldOptions, known: body.known }));
        onClose();
      }}
    >
      <QuickLinkageRuleEditor isTried={isTried} rules={rules} fieldOptions={body.fieldOptions} onChange={setRules} />
    </BasicModal>
  );
}

/**
 * A function and not a constant, so each new rule has its own objects. Its result also serves as
 * the pattern for recognising an untouched starting rule, so changes to it affect both uses.
 */
const newRule = (): LinkageRule => ({ conditions: [{ operator: 'eq' }], conditionLogic: 'and', effect: 'show' });

/**
 * Copies the list with one entry merged. A key that is present with the value undefined does
 * overwrite, which the condition rows use to clear an operand. The place must exist, or Array.with
 * throws a RangeError.
 */
const replaced = <Entry,>(list: readonly Entry[], place: number, change: Partial<Entry>): Entry[] =>
  list.with(place, { ...(list[place] as Entry), ...change });

interface QuickLinkageRuleEditorProps {
  rules: readonly LinkageRule[];
  fieldOptions: readonly FieldOption[];
  isTried: boolean;
  onChange(rules: LinkageRule[]): void;
}

/**
 * Rules and conditions are keyed by place and take their values from the draft, so removing one
 * lets the later ones move up. The last condition of a rule may be removed as well; the rule then
 * stays visible but is left out on confirming.
 */
function QuickLinkageRuleEditor({ rules, fieldOptions, isTried, onChange }: QuickLinkageRuleEditorProps) {
  const { t } = useTranslation('pages/formDesigner');
  // The order of the keys in LINKAGE_EFFECTS decides both the order in the list and which effect a
  // new rule gets first.
  const effects = Object.keys(LINKAGE_EFFECTS) as LinkageEffect[];
  /** Two rules for one state of the field: only the later one would hold. */
  const isTaken = (effect: LinkageEffect, place: number) =>
    rules.some(
      (rule, other) =>
        other !== place && rule.effect && LINKAGE_EFFECTS[rule.effect].key === LINKAGE_EFFECTS[effect].key,
    );
  // No rule has the place -1, so here all rules count as others. The first effect whose state is
  // still free is given to the next rule, and if there is none, the button for adding is disabled.
  const nextEffect = effects.find((effect) => !isTaken(effect, -1));
  return (
    <>
      {rules.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('linkage.none')} />}
      {rules.map((rule, place) => (
        <section key={place} className="sb-linkage-rule">
          <header>
            <span>{t('linkage.when')}</span>
            <Segmented<LinkageRule['conditionLogic']>
              size="small"
              value={rule.conditionLogic}
              options={[
                { value: 'and', label: t('linkage.all') },
                { value: 'or', label: t('linkage.any') },
              ]}
              onChange={(conditionLogic) => onChange(replaced(rules, place, { conditionLogic }))}
            />
            <span>{t('linkage.then')}</span>
            <Select
              size="small"
              className="sb-linkage-effect"
              aria-label={t('linkage.effect')}
              value={rule.effect}
              options={effects.map((value) => ({
                value,
                label: t(`effect.${value}`),
                disabled: isTaken(value, place),
              }))}
              onChange={(effect) => onChange(replaced(rules, place, { effect }))}
            />
            <Button
              type="text"
              size="small"
              icon={<DeleteOutlined />}
              aria-label={t('linkage.remove')}
              onClick={() => onChange(rules.toSpliced(place, 1))}
            />
          </header>
          {rule.conditions.map((condition, row) => (
            <ConditionRow
              key={row}
              condition={condition}
              isWrong={isTried && !condition.source}
              fieldOptions={fieldOptions}
              onChange={(change) =>
                onChange(replaced(rules, place, { conditions: replaced(rule.conditions, row, change) }))
              }
              onRemove={() => onChange(replaced(rules, place, { conditions: rule.conditions.toSpliced(row, 1) }))}
            />
          ))}
          <Button
            type="link"
            size="small"
            icon={<PlusOutlined />}
            onClick={() => onChange(replaced(rules, place, { conditions: [...rule.conditions, { operator: 'eq' }] }))}
          >
            {t('linkage.addCondition')}
          </Button>
        </section>
      ))}
      <Button
        block
        type="dashed"
        icon={<PlusOutlined />}
        disabled={!nextEffect}
        onClick={() => onChange([...rules, { ...newRule(), effect: nextEffect }])}
      >
        {t('linkage.add')}
      </Button>
    </>
  );
}

interface ConditionRowProps {
  condition: LinkageCondition;
  isWrong: boolean;
  fieldOptions: readonly FieldOption[];
  /**
   * Takes just the changed keys; the parent merges them into the condition.
   */
  onChange(change: Partial<LinkageCondition>): void;
  onRemove(): void;
}

/**
 * Chooses the input for the operand by field and operator, in this order: the organisation picker,
 * a list of choices, free text, and an empty element if the operator takes no operand. That empty
 * element keeps the row's number of children the same.
 */
function ConditionRow({ condition, isWrong, fieldOptions, onChange, onRemove }: ConditionRowProps) {
  const { t } = useTranslation('pages/formDesigner');
  const { source, operator, operand, negate } = condition;
  // Undefined while no field is chosen, and also if the chosen one is no longer among the options.
  // The row is then still drawn, with operatorsFor deciding what to offer without a field.
  const field = fieldOptions.find(({ value }) => value === source);
  // A fixed choice makes sense where the operand is compared with whole options. For other
  // operators the choices are at most suggestions for the free text.
  const isChoice = Boolean(field?.choices) && ['eq', 'ne', 'contains'].includes(operator);
  const organisation = field && organisationKindOf(field);
  // An operand that isn't among the choices, perhaps because an option was renamed, goes to the
  // free text input, where it can be read and changed. An empty operand counts as offered, so a
  // new condition starts with the list.
  const isOffered = !operand || field?.choices?.some(({ value }) => value === operand);
  return (
    <div className="sb-linkage-condition">
      <Select
        showSearch={{ optionFilterProp: 'label' }}
        status={isWrong ? 'error' : undefined}
        aria-invalid={isWrong}
        placeholder={t('linkage.field')}
        aria-label={t('linkage.field')}
        value={source}
        options={fieldOptions.map(({ label, value }) => ({ label, value }))}
        onChange={(next) => {
          // The operator is kept if the new field supports it and otherwise becomes the first one
          // allowed. The operand is cleared in either case, since it was chosen for the former
          // field.
          const allowed = operatorsFor(fieldOptions.find(({ value }) => value === next));
          onChange({ source: next, operand: undefined, operator: allowed.includes(operator) ? operator : allowed[0] });
        }}
      />
      <Select
        aria-label={t('linkage.operator')}
        value={operator}
        options={operatorsFor(field).map((value) => ({ value, label: t(`operator.${value}`) }))}
        onChange={(next) => onChange({ operator: next, ...(!takesOperand(next) && { operand: undefined }) })}
      />
      {organisation && takesOperand(operator) ? (
        <OrganisationPicker
          kind={organisation}
          aria-label={t('linkage.operand')}
          placeholder={t('linkage.operand')}
          value={operand || undefined}
          onChange={(id) => onChange({ operand: String(id ?? '') })}
        />
      ) : isChoice && isOffered ? (
        <Select
          showSearch={{ optionFilterProp: 'label' }}
          aria-label={t('linkage.operand')}
          placeholder={t('linkage.operand')}
          value={operand || undefined}
          options={field?.choices?.map(({ label, value }) => ({ label, value }))}
          onChange={(next) => onChange({ operand: next })}
        />
      ) : takesOperand(operator) ? (
        <AutoComplete
          aria-label={t('linkage.operand')}
          placeholder={t('linkage.operand')}
          value={operand ?? ''}
          options={field?.choices}
          showSearch={{ filterOption: false }}
          onChange={(next) => onChange({ operand: next })}
        />
      ) : (
        <span />
      )}
      <Checkbox checked={negate ?? false} onChange={({ target }) => onChange({ negate: target.checked })}>
        {t('linkage.negate')}
      </Checkbox>
      <Button type="text" icon={<DeleteOutlined />} aria-label={t('linkage.removeCondition')} onClick={onRemove} />
    </div>
  );
}
