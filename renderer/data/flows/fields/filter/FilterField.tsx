/*
 * Edits a filter made of conditions and nested groups. FilterField shows how many conditions are
 * stored and opens a dialog on a draft, which is handed on only when confirmed. FilterEditor gets
 * the columns and operators on offer, and FilterList draws the items, calling itself for each
 * group. An edit travels upwards: each list copies itself with the changed item and tells its
 * parent, until the draft is replaced.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { Alert, Button, Segmented, Spin } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { selectTranslation, setIsTranslation } from '../../../../shell/core/flowWorkbench';
import { useAppStore } from '../../../../shell/core/store';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import type { FieldProps, Option } from '../../form/types';
import { ReferenceText } from '../../references/ReferenceText';
import { ChoiceSelect } from '../choice/ChoiceSelect';
import { useChoices } from '../choice/useChoices';
import { convertValueToList, countLeaves, type FilterItem, type FilterLeaf, isGroup, newLeaf } from './filterItems';
import './filter.css';

/** Which records of its input data a step takes. */
export function FilterField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  // Brings whatever is stored into a list of leaves and groups, which both the summary and the
  // draft start from.
  const stored = useMemo(() => convertValueToList(value), [value]);
  // Undefined means that the dialog is closed, which differs from an empty list, a draft without
  // conditions.
  const [draft, setDraft] = useState<FilterItem[]>();
  // Counts the stored filter, not the draft, so the summary changes only once the parent hands
  // down the confirmed value.
  const count = countLeaves(stored);
  return (
    <div className="yqt-flow-summary">
      <span className={count ? '' : 'yqt-flow-nothing'}>{count ? t('filterCount', { count }) : t('noFilter')}</span>
      <Button size="small" icon={<EditOutlined />} disabled={disabled} onClick={() => setDraft(stored)}>
        {t('edit')}
      </Button>
      <BasicModal
        open={draft !== undefined}
        title={schema.label || t('filter')}
        width={800}
        onCancel={() => setDraft(undefined)}
        onOk={() => {
          // Hands over the list itself, not JSON text; removing every item gives [].
          onChange(draft);
          setDraft(undefined);
        }}
      >
        <FilterEditor schema={schema} items={draft ?? []} onChange={setDraft} />
      </BasicModal>
    </div>
  );
}

interface ListProps {
  items: readonly FilterItem[];
  onChange(items: FilterItem[]): void;
}

/** A column with the values that it can have, where these are known. */
interface ColumnOption extends Option {
  choices?: Option[];
}

function FilterEditor({ schema, ...list }: ListProps & Pick<FieldProps, 'schema'>) {
  // The setting lives in the app store, so the switch in one row's column list changes the labels
  // in all rows.
  const { is_translation: isTranslated } = useAppStore(selectTranslation);
  const { options, translate, isLoading, hasAnswer, reason } = useChoices(schema, true);
  const columns = useMemo<ColumnOption[]>(() => {
    // Keyed by text, so that a column given as 1 in one list and as "1" in the other still
    // matches.
    const names = new Map(translate.map((entry) => [String(entry.value), entry]));
    return options.map((option) => {
      const name = names.get(String(option.value));
      // Uses the translated label only if the setting is on and the label isn't empty. The choices
      // are attached either way, since they decide how a value is entered.
      return { ...option, label: (isTranslated && name?.label) || option.label, choices: name?.options };
    });
  }, [options, translate, isTranslated]);
  // Comes from the schema alone. Without method_choices the list is empty, and new conditions
  // start with "" as their operator.
  const types = useMemo(
    () => Object.entries(schema.method_choices ?? {}).map(([value, label]) => ({ value, label })),
    [schema],
  );
  return (
    <Spin spinning={isLoading} delay={200}>
      {reason && <Alert className="yqt-filter-reason" type="error" showIcon title={reason} />}
      <FilterList {...list} {...{ columns, types, hasAnswer, isTranslated }} />
    </Spin>
  );
}

interface FilterListProps extends ListProps {
  columns: ColumnOption[];
  types: Option[];
  hasAnswer: boolean;
  isTranslated: boolean;
  /**
   * Set for lists within a group, at any depth. A new group starts with "or" in the outermost list
   * and with "and" inside another group.
   */
  isInside?: boolean;
}

/**
 * The rest, offered, goes unchanged to rows and nested lists. isInside is taken out of it, since
 * rows have no use for it and nested lists set it themselves.
 */
function FilterList({ items, onChange, isInside, ...offered }: FilterListProps) {
  const { t } = useTranslation('pages/flowForm');
  // Copies only the list, so the other items keep their identity. If a leaf in the group at place
  // 0 changes, the inner list passes on new params, and the outer one calls set(0, ...) with a
  // copy of the group that holds them.
  const set = (place: number, item: FilterItem) => onChange(items.with(place, item));
  // Taking the last condition out of a group leaves the group with empty params; the group goes
  // only by its own button.
  const remove = (place: number) => onChange(items.filter((_, index) => index !== place));
  return (
    <div className="yqt-filter">
      {items.map((item, place) =>
        isGroup(item) ? (
          <section key={place} className="yqt-filter-group">
            <div className="yqt-filter-head">
              <Segmented
                size="small"
                value={item.logic}
                options={[
                  { value: 'and', label: t('allHold') },
                  { value: 'or', label: t('oneHolds') },
                ]}
                onChange={(logic) => set(place, { ...item, logic })}
              />
              <Button
                type="text"
                icon={<DeleteOutlined />}
                aria-label={t('removeGroup')}
                onClick={() => remove(place)}
              />
            </div>
            <FilterList
              {...offered}
              items={item.params}
              isInside
              onChange={(params) => set(place, { ...item, params })}
            />
          </section>
        ) : (
          <FilterRow
            key={place}
            {...offered}
            leaf={item}
            onChange={(next) => set(place, next)}
            del={() => remove(place)}
          />
        ),
      )}
      <div className="yqt-flow-commands">
        <Button
          type="dashed"
          size="small"
          icon={<PlusOutlined />}
          onClick={() => onChange([...items, newLeaf(String(offered.types[0]?.value ?? ''))])}
        >
          {t('addCondition')}
        </Button>
        <Button
          type="dashed"
          size="small"
          icon={<PlusOutlined />}
          onClick={() =>
            onChange([
              ...items,
              { logic: isInside ? 'and' : 'or', params: [newLeaf(String(offered.types[0]?.value ?? ''))] },
            ])
          }
        >
          {t('addGroup')}
        </Button>
      </div>
    </div>
  );
}

/**
 * A row gets what its list offers, but its own onChange, which takes one leaf instead of a list.
 */
interface FilterRowProps extends Omit<FilterListProps, 'items' | 'onChange' | 'isInside'> {
  leaf: FilterLeaf;
  onChange(leaf: FilterLeaf): void;
  del(): void;
}

function FilterRow({ leaf, onChange, del, columns, types, hasAnswer, isTranslated }: FilterRowProps) {
  const { t } = useTranslation('pages/flowForm');
  // Compared as text, because a chosen column is stored as text. A column that isn't on offer, or
  // one without known values, leaves choices undefined, and the value is then entered freely.
  const choices = columns.find(({ value }) => String(value) === leaf.column)?.choices;
  // Column and operator are turned into texts when chosen, while a value is passed on as its
  // control reports it. Each change copies the leaf, so choosing another column keeps the operator
  // and the value. An empty list of choices still shows the select, as only undefined leads to the
  // text input.
  return (
    <div className="yqt-filter-row">
      <ChoiceSelect
        value={leaf.column}
        onChange={(column) => onChange({ ...leaf, column: String(column) })}
        options={columns}
        isKnown={hasAnswer}
        label={t('column')}
        placeholder={t('chooseColumn')}
        footer={
          <Button type="link" size="small" onClick={setIsTranslation}>
            {t(isTranslated ? 'original' : 'translate')}
          </Button>
        }
      />
      <ChoiceSelect
        value={leaf.type}
        onChange={(type) => onChange({ ...leaf, type: String(type) })}
        options={types}
        label={t('operator')}
      />
      {choices ? (
        <ChoiceSelect
          value={leaf.value}
          onChange={(value) => onChange({ ...leaf, value })}
          options={choices}
          label={t('value')}
          placeholder={t('enterContent')}
        />
      ) : (
        <ReferenceText
          value={leaf.value}
          onChange={(value) => onChange({ ...leaf, value })}
          label={t('value')}
          placeholder={t('enterContent')}
        />
      )}
      <Button
        type="text"
        icon={<DeleteOutlined style={{ fontSize: 20 }} />}
        aria-label={t('removeCondition')}
        onClick={del}
      />
    </div>
  );
}
