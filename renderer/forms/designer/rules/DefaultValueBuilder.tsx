/*
 * Edits what a field starts with in one of up to four modes: a typed value, a preset, a formula or
 * linkage rules. The current build is read from the field on each render, so the field itself is
 * the only source of truth and the component keeps just the name of the open dialog. Each change
 * goes through changeDefaultValue, which turns it into a patch for the parent. The formula and
 * linkage dialogs get their starting content from the stored build or, failing that, from the
 * field's first rule.
 */
import { AutoComplete, Button, Segmented, Select, Switch } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import type { PlainRecord } from '../../../kernel/records';
import { OrganisationPicker } from '../../../shell/ui/organisation/OrganisationPicker';
import { kindOf, organisationKindOf } from '../../render/values/kind';
import { changeDefaultValue, type DefaultValueMode, presetOf, readDefaultValueBuild } from './defaultValue';
import { FormulaDialog } from './FormulaDialog';
import { type FieldOption, withDependencyNames } from './fields';
import { printFormula, readFormula } from './formula';
import { linkagePartOf, parseLinkageReaction } from './linkage';
import { firstRule } from './merge';
import { QuickLinkageDialog } from './QuickLinkageDialog';

interface DefaultValueBuilderProps {
  field: FormField;
  /** All other fields of the form. */
  fieldOptions: readonly FieldOption[];
  /**
   * The flag is set by the free text input, whose changes come with each keystroke. The other
   * editors report finished choices and leave it false.
   */
  onPatch(patch: PlainRecord, isTyping?: boolean): void;
}

/**
 * For these widgets the free text input suggests date macros instead of the field's own options.
 */
const DATE_WIDGETS = new Set(['date', 'time']);
/**
 * The name without its dollar sign is also the translation key: $today is shown with the text of
 * macro.today, followed by the macro itself.
 */
const DATE_MACROS = ['$today', '$yesterday', '$weekAgo', '$monthStart', '$monthEnd', '$monthAgo', '$yearStart'];

/**
 * Array widgets whose value is a list of chosen options, which can be kept as one text with
 * commas. Other arrays, such as uploads or tables, get no input for a typed value.
 */
const CHOICES = new Set(['multiSelect', 'checkboxes', 'transfer']);

/** Files, periods and records can't be written as a text. */
const canBeTyped = ({ type, widget }: FormField) =>
  type === 'array' ? CHOICES.has(String(widget)) : type !== 'range' && type !== 'object';

/**
 * Texts stay as they are, a missing value becomes an empty text, and the rest is written as JSON,
 * so 5 gives 5 and false gives false instead of being lost as empty.
 */
const writtenFormula = (value: unknown): string =>
  typeof value === 'string' ? value : value === undefined ? '' : JSON.stringify(value);

/** What a field starts with, or how it is computed. */
export function DefaultValueBuilder({ field, fieldOptions, onPatch }: DefaultValueBuilderProps) {
  const { t } = useTranslation('pages/formDesigner');
  const [dialog, setDialog] = useState<'formula' | 'linkage'>();
  const build = readDefaultValueBuild(field);
  const preset = presetOf(field.widget);
  const organisation = organisationKindOf(field);
  // If this is false, the custom mode is still offered, but it is labelled as none and shows no
  // input.
  const canType = canBeTyped(field);
  // The quick mode appears only if the widget has a preset, so most of the choice is fixed and its
  // order stays the same.
  const modes: DefaultValueMode[] = ['custom', ...(preset ? (['quick'] as const) : []), 'formula', 'linkage'];
  const rule = firstRule(field.reactions);
  // Keeps the same list between renders while the options and the rule's dependencies are
  // unchanged.
  const formulaFields = useMemo(
    () => withDependencyNames(fieldOptions, rule?.dependencies),
    [fieldOptions, rule?.dependencies],
  );

  // Stored pieces are used as they are. Without them the formula is read back from its text, first
  // the stored formula and then the value that the rule sets, so a field that has a rule but no
  // stored pieces can be edited too.
  function initialTokens() {
    if (build.formulaTokens.length) return build.formulaTokens;
    const { dependencies = [], fulfill } = build.reaction ?? rule ?? {};
    const labelOf = (source: string) => fieldOptions.find(({ value }) => value === source)?.label;
    // Maps names used in the formula to field labels. A dependency on price named p gives p the
    // label of the price field; if that field no longer exists, p is shown as p.
    const labels = Object.fromEntries(dependencies.map(({ source, name }) => [name, labelOf(source) ?? name]));
    return readFormula(build.formula || writtenFormula(fulfill?.state?.value), labels);
  }

  // Values become texts because the default is edited as a text: an option 3 must be offered as
  // the text 3 to match it. An option without a label shows its value.
  const choices = kindOf(field).options.map(({ label, value }) => ({
    value: String(value),
    label: String(label ?? value),
  }));
  const suggestions = DATE_WIDGETS.has(String(field.widget))
    ? DATE_MACROS.map((value) => ({ value, label: `${t(`macro.${value.slice(1)}`)} ${value}` }))
    : choices;
  // Writing a text also sets the mode to custom, so the patch describes a complete state and not
  // just the text.
  const setText = (text: string, isTyping = false) =>
    onPatch(changeDefaultValue(field, { mode: 'custom', text }), isTyping);
  // Printing the pieces comes first; the stored text and the rule's value follow if that yields
  // nothing. The fallback uses || so that an empty formula also moves on to the rule's value, and
  // the parentheses are required because ?? and || can't be mixed without them.
  const formula =
    printFormula(build.formulaTokens) ?? (build.formula || writtenFormula(build.reaction?.fulfill?.state?.value));
  // Zero changes the button's text, and it makes the linkage dialog start with rules parsed from
  // the field's reaction instead of stored ones.
  const ruleCount = build.quickRules.length;
  return (
    <div className="sb-default-value">
      <Segmented
        block
        size="small"
        value={build.mode}
        options={modes.map((value) => ({
          value,
          label: t(value === 'custom' && !canType ? 'mode.none' : `mode.${value}`),
        }))}
        onChange={(mode) => onPatch(changeDefaultValue(field, { mode }))}
      />
      {build.mode === 'custom' && canType && field.type === 'boolean' && (
        <Switch
          size="small"
          aria-label={t('setting.defaultText')}
          checked={build.text === 'true'}
          onChange={(isOn) => setText(isOn ? 'true' : '')}
        />
      )}
      {build.mode === 'custom' && canType && field.type === 'array' && (
        <Select
          mode="tags"
          aria-label={t('setting.defaultText')}
          placeholder={t('setting.defaultText')}
          value={build.text ? build.text.split(',') : []}
          options={choices}
          onChange={(chosen: string[]) => setText(chosen.join(','))}
        />
      )}
      {build.mode === 'custom' && canType && organisation && (
        <OrganisationPicker
          kind={organisation}
          aria-label={t('setting.defaultText')}
          value={build.text || undefined}
          onChange={(id) => setText(String(id ?? ''))}
        />
      )}
      {build.mode === 'custom' && canType && !organisation && field.type !== 'boolean' && field.type !== 'array' && (
        <AutoComplete
          allowClear
          aria-label={t('setting.defaultText')}
          placeholder={t('setting.defaultText')}
          value={build.text}
          options={suggestions}
          showSearch={{ filterOption: false }}
          onChange={(text) => setText(text ?? '', true)}
        />
      )}
      {build.mode === 'quick' && preset && (
        <Select
          aria-label={t('mode.quick')}
          value={build.quickPreset}
          options={[{ value: preset, label: t(`preset.${preset}`) }]}
          onChange={(quickPreset) => onPatch(changeDefaultValue(field, { mode: 'quick', quickPreset }))}
        />
      )}
      {build.mode === 'formula' && (
        <>
          {formula && <code>{formula}</code>}
          <Button block onClick={() => setDialog('formula')}>
            {t('setting.editFormula')}
          </Button>
        </>
      )}
      {build.mode === 'linkage' && (
        <Button block onClick={() => setDialog('linkage')}>
          {ruleCount ? t('setting.editRules', { count: ruleCount }) : t('setting.addRules')}
        </Button>
      )}
      <FormulaDialog
        open={dialog === 'formula'}
        initialTokens={dialog === 'formula' ? initialTokens() : []}
        formulaFieldOptions={formulaFields}
        onClose={() => setDialog(undefined)}
        onOk={(formulaTokens, reaction) =>
          onPatch(
            changeDefaultValue(field, {
              mode: 'formula',
              formulaTokens,
              formula: printFormula(formulaTokens) ?? '',
              reaction,
            }),
          )
        }
      />
      <QuickLinkageDialog
        open={dialog === 'linkage'}
        initialRules={ruleCount ? build.quickRules : parseLinkageReaction(rule)}
        fieldOptions={fieldOptions}
        known={rule?.dependencies}
        onClose={() => setDialog(undefined)}
        onOk={(quickRules, reaction) =>
          onPatch(changeDefaultValue(field, { mode: 'linkage', quickRules, reaction }, linkagePartOf(rule)))
        }
      />
    </div>
  );
}
