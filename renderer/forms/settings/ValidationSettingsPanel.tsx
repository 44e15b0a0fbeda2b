/*
 * Edits the validation part of a form's settings: regular rules checked by field, operator and
 * value, and a text with a model for the AI. The panel keeps no copy of the settings: each edit
 * builds a complete record from the props and hands it to onChange, and the next render shows what
 * comes back. Rules are fitted to their fields by syncRegularRuleWithField when shown and by
 * changeRegularRule when edited. Saving first goes through checkValidationSettings, whose result
 * decides between a warning and onSave. The model tree is loaded only once the AI switch is on.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select, Switch, TreeSelect } from 'antd';
import type { TextAreaRef } from 'antd/es/input/TextArea';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../contracts/form';
import type { ModelNode } from '../../services/agent/models';
import { quietAgentApi } from '../../services/agent/quietApi';
import { feedback } from '../../shell/core/feedback';
import { OrganisationPicker } from '../../shell/ui/organisation/OrganisationPicker';
import { useNames } from '../data/table/useNames';
import type { FieldOption } from '../render/schema/options';
import { ComparedValueInput } from '../render/values/ComparedValueInput';
import { kindOf, organisationKindOf, type ValueKind } from '../render/values/kind';
import { optionsKey, RemoteOptions, useRemoteOptions } from '../render/values/remoteOptions';
import { toComparedValue } from '../render/values/storedValue';
import type { PanelProps } from './AiSettingsPanel';
import { getDefaultModelNode } from './models';
import {
  REGULAR_OPERATORS,
  type RegularValidationRule,
  type ValidationField,
  type ValidationSettings,
} from './records';
import {
  changeRegularRule,
  checkValidationSettings,
  operatorsOf,
  regularOperatorNeedsValue,
  syncRegularRuleWithField,
} from './rules';

interface ValidationSettingsPanelProps extends PanelProps<ValidationSettings> {
  fields: readonly ValidationField[];
}

/** What a record must satisfy before it is stored. */
export function ValidationSettingsPanel({ settings, fields, onChange, onSave, saving }: ValidationSettingsPanelProps) {
  const { t } = useTranslation('pages/formDesigner');
  const { regularEnabled, regularRules, enabled, content, thinkingEnabled, modelId, modelName } = settings;
  // The change is laid over the settings of this render, so keys that belong together must go into
  // one call. Of two calls in the same render, the second would carry the old values of what the
  // first had changed.
  const set = (change: Partial<ValidationSettings>) => onChange({ ...settings, ...change });
  const box = useRef<TextAreaRef>(null);
  const models = useModels(enabled);

  // The first switch to the AI brings a model along.
  useEffect(() => {
    // Without a loaded tree nothing is chosen; the effect runs again when the tree arrives. An id
    // that is already stored is never replaced. Only an undefined value is refused, so a marked
    // model with the id 0 is stored as "0".
    const first = enabled && !modelId && models ? getDefaultModelNode(models) : undefined;
    if (first?.value !== undefined) set({ modelId: String(first.value), modelName: first.title });
  }, [models, enabled, modelId]);

  function insertField(title: string) {
    const area = box.current?.resizableTextArea?.textArea;
    // Without a text area the title goes to the end of the content. Otherwise it replaces the
    // selection: in "ab cd" with 3 to 5 selected, the title "sum" gives "ab sum" and the caret
    // belongs at 3 + 3 = 6.
    const [start, end] = area ? [area.selectionStart, area.selectionEnd] : [content.length, content.length];
    set({ content: content.slice(0, start) + title + content.slice(end) });
    // The caret position counts in the new text, which reaches the text area only with the next
    // render. Set at once, it would refer to the old text and could be lost when the value is
    // replaced.
    requestAnimationFrame(() => {
      area?.focus();
      area?.setSelectionRange(start + title.length, start + title.length);
    });
  }
  function save() {
    // A string is the translation key of what is missing, and nothing is saved then. Otherwise the
    // checked record goes to onSave instead of the settings as typed, since the check also tidies
    // them, for instance by trimming the content.
    const checked = checkValidationSettings(settings, fields);
    if (typeof checked === 'string') feedback?.message.warning(t(checked));
    else onSave(checked);
  }
  // The id is the row's React key and the only thing by which a change or removal finds its rule,
  // so two rules with the same id would be changed and removed together.
  const ruleId = () => `rule-${crypto.randomUUID().slice(0, 8)}`;
  return (
    <Form layout="vertical" component="div">
      <Form.Item label={t('validation.regular')} layout="horizontal">
        <Switch checked={regularEnabled} onChange={(next) => set({ regularEnabled: next })} />
      </Form.Item>
      {regularEnabled && (
        <div className="sb-validation-rules">
          {regularRules.map((rule) => (
            <RuleRow
              key={rule.id}
              rule={syncRegularRuleWithField(rule, fields)}
              fields={fields}
              onChange={(change) =>
                set({
                  regularRules: regularRules.map((one) =>
                    one.id === rule.id ? changeRegularRule(one, change, fields) : one,
                  ),
                })
              }
              onRemove={() => set({ regularRules: regularRules.filter(({ id }) => id !== rule.id) })}
            />
          ))}
          <Button
            type="dashed"
            icon={<PlusOutlined />}
            onClick={() =>
              set({ regularRules: [...regularRules, { id: ruleId(), field: '', operator: 'eq', value: '' }] })
            }
          >
            {t('validation.addRule')}
          </Button>
        </div>
      )}
      <Form.Item label={t('validation.ai')} layout="horizontal">
        <Switch checked={enabled} onChange={(next) => set({ enabled: next })} />
      </Form.Item>
      {enabled && (
        <>
          <Form.Item label={t('validation.content')}>
            <Input.TextArea
              ref={box}
              autoSize={{ minRows: 4, maxRows: 12 }}
              placeholder={t('validation.contentHint')}
              value={content}
              onChange={({ target }) => set({ content: target.value })}
            />
            <div className="sb-validation-fields">
              {fields.map(({ path, title }) => (
                <Button key={path} size="small" onClick={() => insertField(title)}>
                  {title}
                </Button>
              ))}
            </div>
          </Form.Item>
          <Form.Item label={t('validation.model')}>
            <TreeSelect
              treeDefaultExpandAll
              aria-label={t('validation.model')}
              placeholder={t('validation.chooseModel')}
              loading={!models}
              labelInValue
              value={modelId ? { value: modelId, label: modelName || modelId } : undefined}
              treeData={models?.map((provider, place) => toChoice(provider, String(place)))}
              onChange={(next?: { value: string; label?: unknown }) => {
                // The name is stored beside the id so that the choice can be shown before the tree
                // is loaded, or when the model is no longer in it. It comes from the tree and is
                // empty if the id isn't found there.
                const model = models && findModel(models, next?.value);
                set({ modelId: next?.value ?? '', modelName: model?.title ?? '' });
              }}
            />
          </Form.Item>
          <Form.Item label={t('validation.thinking')} layout="horizontal">
            <Switch checked={thinkingEnabled} onChange={(next) => set({ thinkingEnabled: next })} />
          </Form.Item>
        </>
      )}
      <Button type="primary" loading={saving} onClick={save}>
        {t('common:baocun')}
      </Button>
    </Form>
  );
}

/** The models that the user may choose, read when they are first needed. */
function useModels(isNeeded: boolean): ModelNode[] | undefined {
  // Undefined means not loaded yet and shows as loading; an empty list means that loading is over
  // without models.
  const [models, setModels] = useState<ModelNode[]>();
  useEffect(() => {
    // A failed or malformed answer is stored as an empty list, which also counts as loaded here.
    // It therefore isn't asked for again while the panel stays mounted, even if the AI is switched
    // off and on.
    if (!isNeeded || models) return;
    quietAgentApi.getLLMModelsTree().then(
      (tree) => setModels(Array.isArray(tree) ? tree : []),
      () => setModels([]),
    );
  }, [isNeeded, models]);
  return models;
}

/**
 * Searches depth first and compares ids as text, because the tree may hold numbers while the
 * settings hold strings: the value 7 is found by "7". Branches without a match add undefined to
 * the list, which the last step skips.
 */
const findModel = (nodes: readonly ModelNode[], id: string | undefined): ModelNode | undefined =>
  nodes
    .flatMap((node) => [node, findModel(node.children ?? [], id)])
    .find((node) => node?.value !== undefined && String(node.value) === id);

interface ModelChoice {
  value: string;
  title: string;
  selectable: boolean;
  children?: ModelChoice[];
}

function toChoice({ value, title, selectable, children }: ModelNode, place: string): ModelChoice {
  // A node with a list of children is a heading even if that list is empty. Headings may lack a
  // value of their own, so their place in the tree serves as a unique one: the first provider "A"
  // with one model becomes "provider-0", titled "A (1)", and can't be chosen.
  const isProvider = selectable === false || Boolean(children);
  return {
    value: isProvider ? `provider-${place}` : String(value),
    title: isProvider ? `${title} (${children?.length ?? 0})` : title,
    selectable: !isProvider,
    children: children?.map((child, index) => toChoice(child, `${place}-${index}`)),
  };
}

interface RuleRowProps {
  rule: RegularValidationRule;
  fields: readonly ValidationField[];
  onChange(change: Partial<RegularValidationRule>): void;
  onRemove(): void;
}

function RuleRow({ rule, fields, onChange, onRemove }: RuleRowProps) {
  const { t } = useTranslation('pages/formDesigner');
  const { field, operator, fieldType = 'text' } = rule;
  // Nothing is found for a new rule, whose field is still empty, or for a field that the form no
  // longer has. The operators then follow from the type noted in the rule, or from text.
  const own = fields.find(({ path }) => path === field);
  const operators = own ? operatorsOf(own, operator) : REGULAR_OPERATORS[fieldType];
  return (
    <div className="sb-validation-rule">
      <Select
        showSearch={{ optionFilterProp: 'label' }}
        aria-label={t('validation.field')}
        placeholder={t('validation.chooseField')}
        value={field || undefined}
        options={fields.map(({ path, title, parentTitle }) => ({
          value: path,
          label: parentTitle ? `${parentTitle} / ${title}` : title,
        }))}
        onChange={(next) => onChange({ field: next })}
      />
      <Select
        aria-label={t('validation.operator')}
        value={operator}
        options={operators.map((value) => ({ value, label: t(`validation.operators.${value}`) }))}
        onChange={(next) => onChange({ operator: next })}
      />
      <RuleValue rule={rule} field={own} onChange={(value) => onChange({ value })} />
      <Button type="text" icon={<DeleteOutlined />} aria-label={t('validation.removeRule')} onClick={onRemove} />
    </div>
  );
}

interface RuleValueProps {
  rule: RegularValidationRule;
  field?: ValidationField;
  /**
   * An empty string stands for no value; the controls' undefined or null is turned into it before
   * it gets here.
   */
  onChange(value: unknown): void;
}

const WIDE = { width: '100%' };

/** The value in the control of its field, also where its name was once typed. */
function RuleValue({ rule, field, onChange }: RuleValueProps) {
  const { t } = useTranslation('pages/formDesigner');
  const names = useNames();
  const { operator, fieldType = 'text', value } = rule;
  const label = t('validation.value');
  // This hook must stay above the returns below. Switching the operator to one without a value
  // would otherwise change the number of hooks between two renders, which React doesn't allow.
  const kind = useKnownChoices(field?.field ?? {});
  if (!regularOperatorNeedsValue(operator, fieldType)) {
    return <Input disabled aria-label={label} placeholder={t('validation.noValue')} />;
  }
  const type = fieldType === 'number' ? 'enterNumber' : 'enter';
  const choose = fieldType === 'date' ? 'chooseDate' : 'choose';
  const common = { 'aria-label': label, style: WIDE };
  // Fields that hold parts of the organisation get a picker that works with an id as text; the
  // remaining kinds share the input at the end.
  const organisation = organisationKindOf(kind);
  if (organisation) {
    return (
      <OrganisationPicker
        {...common}
        kind={organisation}
        placeholder={t('validation.choose')}
        value={value ? String(value) : undefined}
        onChange={(id) => onChange(id ?? '')}
      />
    );
  }
  // The empty string has to become undefined, so that the control shows its placeholder. A stored
  // value that can't be read as this kind is passed on as it is, so it isn't silently replaced
  // before the user changes it.
  const read = value === '' ? undefined : toComparedValue(kind, value);
  return (
    <ComparedValueInput
      {...common}
      {...{ kind, names }}
      value={read?.problem ? value : read?.value}
      placeholders={{ choose: t(`validation.${choose}`), type: t(`validation.${type}`) }}
      onChange={(next) => onChange(next ?? '')}
    />
  );
}

/** Choices from another form or a data sheet come when the rule is looked at. */
function useKnownChoices(field: FormField): ValueKind {
  // The initializer makes one loader for the lifetime of this row's value, not a new one with each
  // render.
  const [loads] = useState(() => new RemoteOptions());
  // An empty key means that the field's own choices are enough; otherwise the loaded options
  // replace those of its kind.
  const source = optionsKey(field, {});
  const { options } = useRemoteOptions(source, loads);
  return useMemo(
    () => (source ? { ...kindOf(field), options: options as FieldOption[] } : kindOf(field)),
    [field, source, options],
  );
}
