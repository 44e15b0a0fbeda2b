/*
 * Shows the selected field's reaction rule as JSON and edits it in a dialog as dependencies, state
 * entries and a script. Opening the dialog turns the stored reactions into a draft, the form
 * replaces that draft with a new object on each change, and confirming writes it back to the
 * builder store. Until then the store stays untouched, so cancelling just drops the draft. The
 * kind of input for a state value follows from the state key beside it.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { AutoComplete, Button, Empty, Input, Select } from 'antd';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { LazyCodeEditor } from '../LazyCodeEditor';
import { getFieldAtPath, ruleSourceOf } from '../lookups';
import { useBuilderActions, useBuilderStore } from '../store';
import { type AdvancedRule, readAdvancedRule, STATE_KEYS, stateValueEditorFor, writeAdvancedRule } from './advanced';
import { collectFieldOptions, dependencyNamer, type FieldOption } from './fields';
import { firstRule } from './merge';
import { WIDE_DIALOG } from './QuickLinkageDialog';
import './rules.css';

/** The selected field's rule as it is stored, for what the plain editors can't say. */
export function AdvancedReactionsEditor() {
  const { t } = useTranslation('pages/formDesigner');
  const schema = useBuilderStore((state) => state.schema);
  const path = useBuilderStore((state) => state.selectedPath);
  const { updateElementProps } = useBuilderActions();
  const field = getFieldAtPath(schema, path);
  // The draft also says whether the dialog is open: undefined means closed. Reading it anew on
  // each opening keeps edits from a cancelled session out.
  const [draft, setDraft] = useState<AdvancedRule>();
  // Collected from the schema and the field's rule source, and kept until the schema or the
  // selection changes, so typing in the dialog doesn't walk the form again.
  const fields = useMemo(() => (path ? collectFieldOptions(schema, ruleSourceOf(schema, path)) : []), [schema, path]);
  // Has to stay below the hooks, because React needs the same hooks in each render, whether a
  // field is selected or not.
  if (!field || !path) return null;
  const rule = firstRule(field.reactions);
  return (
    <>
      {rule ? (
        <pre className="sb-reaction-text">{JSON.stringify(rule, null, 2)}</pre>
      ) : (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('advanced.none')} />
      )}
      <Button block icon={<EditOutlined />} onClick={() => setDraft(readAdvancedRule(field.reactions))}>
        {t('advanced.edit')}
      </Button>
      <BasicModal
        {...WIDE_DIALOG}
        open={draft !== undefined}
        title={t('advanced.title')}
        onCancel={() => setDraft(undefined)}
        onOk={() => {
          // The field goes along with the draft, so the new reactions are worked out from what the
          // field holds at the moment of confirming.
          if (draft) updateElementProps(path, { reactions: writeAdvancedRule(field, draft) });
          setDraft(undefined);
        }}
      >
        {draft && <RuleForm rule={draft} fields={fields} onChange={setDraft} />}
      </BasicModal>
    </>
  );
}

interface RuleFormProps {
  rule: AdvancedRule;
  fields: readonly FieldOption[];
  onChange(rule: AdvancedRule): void;
}

/**
 * Holds no state of its own: each input shows a part of the rule, and each change hands a complete
 * new rule to the parent. Handlers spread the rule first, so the parts they don't touch are
 * carried over.
 */
function RuleForm({ rule, fields, onChange }: RuleFormProps) {
  const { t } = useTranslation('pages/formDesigner');
  const { dependencies, state } = rule;
  // Rows are keyed by their place, since entries have no identity and names may be empty or
  // repeated while they are edited. That works as long as the inputs take their values from the
  // rule: after a removal the later rows move up and show the next entry's values.
  const row = (place: number, left: ReactNode, right: ReactNode, onRemove: () => void) => (
    <div key={place} className="sb-reaction-row">
      {left}
      {right}
      <Button type="text" icon={<DeleteOutlined />} aria-label={t('advanced.remove')} onClick={onRemove} />
    </div>
  );
  // Merges the change into a copy of one row. The place must exist, because Array.with throws a
  // RangeError outside the list; here it comes from mapping that same list.
  const setDependency = (place: number, change: Partial<(typeof dependencies)[number]>) =>
    onChange({ ...rule, dependencies: dependencies.with(place, { ...dependencies[place], ...change }) });
  const setState = (place: number, change: Partial<(typeof state)[number]>) =>
    onChange({ ...rule, state: state.with(place, { ...state[place]!, ...change }) });
  return (
    <>
      <h4>{t('advanced.dependencies')}</h4>
      <div className="sb-reaction-rows">
        {dependencies.map(({ source, name }, place) =>
          row(
            place,
            <Select
              showSearch={{ optionFilterProp: 'label' }}
              aria-label={t('linkage.field')}
              placeholder={t('linkage.field')}
              value={source}
              options={fields.map(({ label, value }) => ({ label, value }))}
              onChange={(next) => {
                // The row being changed is taken out, so its old name isn't among those handed to
                // the namer. Rows without a field or a name are left out as well, as they have
                // nothing to reserve.
                const others = dependencies.toSpliced(place, 1).filter((one) => one.source && one.name);
                // Choosing another field also resets the property to value and replaces the name,
                // even one typed by hand. Script text that uses the old name is not rewritten.
                setDependency(place, {
                  source: next,
                  property: 'value',
                  name: dependencyNamer(others as never)(next),
                });
              }}
            />,
            <Input
              prefix="$deps."
              aria-label={t('advanced.name')}
              placeholder={t('advanced.name')}
              value={name}
              onChange={({ target }) => setDependency(place, { name: target.value.trim() })}
            />,
            () => onChange({ ...rule, dependencies: dependencies.toSpliced(place, 1) }),
          ),
        )}
        <Button
          type="dashed"
          icon={<PlusOutlined />}
          onClick={() => onChange({ ...rule, dependencies: [...dependencies, {}] })}
        >
          {t('advanced.addDependency')}
        </Button>
      </div>
      <h4>{t('advanced.state')}</h4>
      <div className="sb-reaction-rows">
        {state.map(({ key, value }, place) =>
          row(
            place,
            <AutoComplete
              aria-label={t('advanced.key')}
              placeholder={t('advanced.key')}
              value={key}
              options={STATE_KEYS.map((one) => ({ value: one }))}
              onChange={(next) => setState(place, { key: next ?? '' })}
            />,
            <StateValue stateKey={key} value={value} onChange={(next) => setState(place, { value: next })} />,
            () => onChange({ ...rule, state: state.toSpliced(place, 1) }),
          ),
        )}
        <Button
          type="dashed"
          icon={<PlusOutlined />}
          onClick={() => onChange({ ...rule, state: [...state, { key: '', value: '' }] })}
        >
          {t('advanced.addState')}
        </Button>
      </div>
      <h4>{t('advanced.run')}</h4>
      <LazyCodeEditor
        language="javascript"
        height={200}
        value={rule.run}
        onChange={(run) => onChange({ ...rule, run })}
      />
    </>
  );
}

interface StateValueProps {
  /**
   * May be any text, since the key input suggests the known keys but accepts others.
   */
  stateKey: string;
  value: string;
  onChange(value: string): void;
}

/**
 * Picks an input by the kind of the state key, while the value stays a text in each of them.
 * Changing the key can therefore swap the input without converting what was entered.
 */
function StateValue({ stateKey, value, onChange }: StateValueProps) {
  const { t } = useTranslation('pages/formDesigner');
  const kind = stateValueEditorFor(stateKey);
  // The hint under advanced.hint is looked up by kind, so a new kind needs a text there too.
  const common = { value, 'aria-label': t('advanced.value'), placeholder: t(`advanced.hint.${kind}`) };
  // Offers true and false but still takes other text, which a switch could not show. A cleared
  // input may report undefined, which becomes an empty text.
  if (kind === 'flag') {
    const options = ['true', 'false'].map((flag) => ({ value: flag }));
    return <AutoComplete {...common} options={options} onChange={(next) => onChange(next ?? '')} />;
  }
  if (kind === 'plain' || kind === 'text')
    return <Input {...common} onChange={({ target }) => onChange(target.value)} />;
  // The remaining kinds may need several lines. The kind value starts with one row and the others
  // with three, and both grow to twelve rows before they scroll.
  return (
    <Input.TextArea
      {...common}
      autoSize={{ minRows: kind === 'value' ? 1 : 3, maxRows: 12 }}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
