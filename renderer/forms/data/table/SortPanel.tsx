/*
 * Lets the user edit an ordered list of rules, one field each, by which the records are sorted or
 * grouped. Both panels hand their fields, a maker of blank rules and a control for a rule's second
 * setting to one generic button, whose popup edits a draft of the list. Reordering, adding and
 * deleting touch the draft alone; applying or clearing passes a list to the table and closes the
 * popup.
 */
import { DeleteOutlined, GroupOutlined, PlusOutlined, SortAscendingOutlined } from '@ant-design/icons';
import { Button, Segmented, Select } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SortableRows } from '../../../shell/ui/list/SortableRows';
import { newId, type SortRule } from '../model/filters';
import type { GroupRule } from '../model/groups';
import { fullTitle } from './FilterPanel';
import { PanelButton } from './PanelButton';
import { useRecordsTable, useTable } from './RecordsTable';

interface RulesButtonProps<Rule> {
  title: string;
  icon: ReactNode;
  /** What counts now. */
  rules: readonly Rule[];
  /** Fields to choose from; each stands in one rule only. */
  options: { value: string; label: string }[];
  /**
   * Upper limit for the number of rules, at which the add button is disabled. Left out, it counts
   * as Infinity and the list may grow freely.
   */
  most?: number;
  /**
   * Called when the draft starts out empty and for each rule added. It must give a new id every
   * time, because changes, deletion and row keys all find a rule by its id.
   */
  newRule(): Rule;
  /** What a rule says beside its field. */
  choiceOf(rule: Rule, change: (patch: Partial<Rule>) => void): ReactNode;
  onApply(rules: Rule[]): void;
}

/** A list of rules on one field each, the most important first. Nothing changes before they are applied. */
function RulesButton<Rule extends { id: string; field: string }>(props: RulesButtonProps<Rule>) {
  return (
    <PanelButton title={props.title} icon={props.icon} count={props.rules.length}>
      {(close) => <Rules {...props} onClose={close} />}
    </PanelButton>
  );
}

function Rules<Rule extends { id: string; field: string }>(props: RulesButtonProps<Rule> & { onClose(): void }) {
  const { title, options, most = Infinity, newRule, choiceOf, onApply, onClose } = props;
  const { t } = useTranslation('pages/formRecords');
  // The draft is filled once, when the component mounts, so later changes of props.rules don't
  // reach it. With no rules in force it starts with one blank rule, so that there is a row to fill
  // in.
  const [rules, setRules] = useState<Rule[]>(() => (props.rules.length ? [...props.rules] : [newRule()]));
  // Replaces the one rule with this id by a patched copy and keeps the order, which is the rules'
  // priority.
  const change = (id: string, patch: Partial<Rule>) =>
    setRules((shown) => shown.map((rule) => (rule.id === id ? { ...rule, ...patch } : rule)));
  // Fields the draft uses already. With rules on a and b, the row of a shows b disabled but keeps
  // a enabled, since a rule's own field is exempt.
  const taken = new Set(rules.map(({ field }) => field));
  const nameOf = ({ field }: Rule) => options.find(({ value }) => value === field)?.label ?? t('sort.selectField');
  // The clear button passes an empty list, which removes all rules. The apply button first drops
  // rules whose field is still blank, so an unfinished row never reaches the table.
  const apply = (wanted: Rule[]) => {
    onApply(wanted);
    onClose();
  };
  return (
    <div className="yqt-records-panel">
      <header>
        <strong>{title}</strong>
      </header>
      <SortableRows rows={rules} keyOf={({ id }) => id} nameOf={nameOf} onChange={setRules}>
        {(rule) => (
          <>
            <Select
              style={{ width: 200 }}
              aria-label={t('filter.field')}
              placeholder={t('sort.selectField')}
              showSearch={{ optionFilterProp: 'label' }}
              value={rule.field || undefined}
              options={options.map((option) => ({
                ...option,
                disabled: option.value !== rule.field && taken.has(option.value),
              }))}
              onChange={(field) => change(rule.id, { field } as Partial<Rule>)}
            />
            {choiceOf(rule, (patch) => change(rule.id, patch))}
            <Button
              type="text"
              icon={<DeleteOutlined />}
              aria-label={t('common:shanchu')}
              onClick={() => setRules(rules.filter(({ id }) => id !== rule.id))}
            />
          </>
        )}
      </SortableRows>
      <footer>
        <Button
          type="link"
          icon={<PlusOutlined />}
          disabled={rules.length >= most}
          onClick={() => setRules([...rules, newRule()])}
        >
          {t('sort.add')}
        </Button>
        <Button onClick={() => apply([])}>{t('filter.clear')}</Button>
        <Button type="primary" onClick={() => apply(rules.filter(({ field }) => field))}>
          {t('filter.apply')}
        </Button>
      </footer>
    </div>
  );
}

export function SortPanel() {
  const { t } = useTranslation('pages/formRecords');
  const table = useRecordsTable();
  const fields = useTable((state) => state.fields);
  const rules = useTable((state) => state.sortState.rules);
  return (
    <RulesButton<SortRule>
      title={t('sort.title')}
      icon={<SortAscendingOutlined />}
      rules={rules}
      options={fields.map((field) => ({ value: field.path, label: fullTitle(field) }))}
      newRule={() => ({ id: newId(), field: '', order: 'asc' })}
      choiceOf={({ order }, change) => (
        <Segmented
          value={order}
          options={[
            { value: 'asc', label: t('sort.asc') },
            { value: 'desc', label: t('sort.desc') },
          ]}
          onChange={(next) => change({ order: next as SortRule['order'] })}
        />
      )}
      onApply={(next) => void table.sort(next)}
    />
  );
}

/** Two levels, by what the records of the page have in a field. */
export function GroupPanel() {
  const { t } = useTranslation('pages/formRecords');
  const table = useRecordsTable();
  const fields = useTable((state) => state.fields);
  const rules = useTable((state) => state.groups);
  // Grouping stops at two rules. Fields of a sub-table are not offered, nor are widgets whose name
  // contains "upload" or "richtext" in any letter case, so "imageupload" is left out too.
  return (
    <RulesButton<GroupRule>
      title={t('group.title')}
      icon={<GroupOutlined />}
      rules={rules}
      most={2}
      options={fields
        .filter(({ subTable, widget }) => subTable === undefined && !/upload|richtext/i.test(widget))
        .map((field) => ({ value: field.path, label: fullTitle(field) }))}
      newRule={() => ({ id: newId(), field: '', sortType: 'record' })}
      choiceOf={({ sortType }, change) => (
        <Segmented
          value={sortType}
          options={[
            { value: 'record', label: t('group.record') },
            { value: 'option', label: t('group.option') },
          ]}
          onChange={(next) => change({ sortType: next as GroupRule['sortType'] })}
        />
      )}
      onApply={(next) => void table.group(next)}
    />
  );
}
