/*
 * Edits which rows and which columns of a data sheet a principal sees. The sheet's columns are
 * loaded once and feed both tabs; the row conditions live inside ConditionBuilder and are fetched
 * through a ref on saving, while the column choice is kept in the modal's state. save validates
 * the conditions, builds both rules and hands them, with the loaded columns, to onOk. The column
 * table exists only while its tab is open, so whatever must outlast a change of tab is held above
 * it.
 */
import { Alert, Button, Select, Spin, Tooltip } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import type { ColumnEntry, GrantRecord, RowPermissionRule } from '../../../contracts/grants';
import { FieldType, type Id } from '../../../contracts/widget';
import { fieldsOf } from '../../../kernel/sheetFields';
import { getColmunById, getColumnsValue } from '../../../services/datasheet';
import { getList } from '../../../services/masking_rule';
import { listText } from '../../../shell/core/translations';
import { ConditionBuilder, type ConditionBuilderHandle } from '../../../shell/ui/conditions/ConditionBuilder';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { PageTabs } from '../../../shell/ui/page/PageTabs';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { Principal } from '../GrantIndex';
import type { TargetNode } from '../resourceTree';
import {
  type ColumnChoice,
  isLostRule,
  resolveColumnPermissionKey as nameIn,
  normalizeColumnOptionValues,
  normalizeMaskingRuleOptions,
  readColumnRule,
  type SheetField,
  toColumnRule,
} from './columnRule';
import { OpenConnections } from './OpenConnections';

/** Which rows and which columns; null means all. */
export interface SheetRules {
  /**
   * The conditions that rows must meet, as ConditionBuilder returns them.
   */
  row_permissions: RowPermissionRule | null;
  col_permissions: ColumnEntry[] | null;
}

interface RowColumnPermissionModalProps {
  /** Whose rows and columns they are. */
  principal: Principal;
  who: string;
  sheet: TargetNode;
  grant: GrantRecord;
  /** `fields`: the columns that the sheet has now. */
  onOk(rules: SheetRules, fields: readonly SheetField[]): unknown;
  onCancel(): void;
}

const NO_FIELDS: DatasheetColumn[] = [];

/** Which rows and columns of a data sheet somebody sees. */
export function RowColumnPermissionModal(props: RowColumnPermissionModalProps) {
  const { principal, who, sheet, grant, onOk, onCancel } = props;
  const { t } = useTranslation('pages/permissions');
  const [tab, setTab] = useState('row');
  // The builder stays mounted on both tabs and is merely told whether it is visible. Saving from
  // the column tab therefore still finds it, with the conditions as they were left.
  const builder = useRef<ConditionBuilderHandle<RowPermissionRule>>(null);
  const { value: record, hasFailed, loading, reload } = useLoaded(sheet.id, (id) => getColmunById(id));
  const fields = useMemo(() => (record ? fieldsOf(record) : NO_FIELDS), [record]);
  // Rows are chosen by what is stored: calculated columns get their values later.
  const columnList = useMemo(() => fields.filter(({ formula }) => !formula), [fields]);
  // A missing entry and null are treated alike: no rule on columns.
  const stored = grant.col_permissions ?? null;
  // Undefined until somebody changes the column table. This is how save and the lost-rule warning
  // tell an untouched rule from an edited one.
  const [chosen, setChosen] = useState<ColumnChoice>();
  // Until then the choice is derived from the stored rule, and derived anew once the columns have
  // arrived.
  const choice = useMemo(() => chosen ?? readColumnRule(stored, fields), [chosen, stored, fields]);
  const columnValues = useColumnValues(sheet.id);

  // Invalid conditions bring the row tab to the front, where they can be corrected, and onOk is
  // not called. The same happens if the builder is not mounted.
  async function save(): Promise<void> {
    if (!builder.current?.validate()) {
      setTab('row');
      return;
    }
    // A rule without any params would limit nothing, so it is passed on as null, which means all
    // rows.
    const rule = builder.current.getData();
    const rules = {
      row_permissions: rule.params.length > 0 ? rule : null,
      // What nobody has touched stays as it is, also where it names columns in an older way, or none that is there.
      col_permissions: chosen ? toColumnRule(fields, chosen) : stored,
    };
    // The columns go along because RuleDialog needs them to join column rules. Awaiting lets the
    // dialog's OK handler last as long as the save.
    await onOk(rules, fields);
  }

  return (
    <BasicModal
      open
      width={860}
      title={t('rowColumnModal.title', { name: sheet.name, who })}
      className="yqt-permission-rules"
      onOk={save}
      onCancel={onCancel}
    >
      <PageTabs
        ariaLabel={t('labels.rowsAndColumns')}
        activeKey={tab}
        onChange={setTab}
        items={(['row', 'column'] as const).map((key) => ({ key, label: t(`rowColumnModal.${key}`) }))}
      />
      <ConditionBuilder
        ref={builder}
        visible={tab === 'row'}
        columnList={columnList}
        currentGroup={grant.row_permissions}
        {...columnValues}
      />
      {tab === 'column' &&
        (fields.length > 0 ? (
          <>
            {!chosen && isLostRule(stored, fields) && (
              <Alert
                type="warning"
                showIcon
                title={t('rowColumnModal.lostRule', { names: listText(stored?.map((one) => nameIn(one, fields))) })}
              />
            )}
            <ColumnTable fields={fields} choice={choice} onChange={setChosen} />
          </>
        ) : (
          <Spin spinning={loading}>
            <Alert
              type={hasFailed ? 'error' : 'info'}
              showIcon
              title={t(hasFailed ? 'rowColumnModal.fieldsFailed' : 'rowColumnModal.fieldsMissing')}
              action={hasFailed && <Button onClick={() => void reload()}>{t('common:chongshi')}</Button>}
            />
          </Spin>
        ))}
      <OpenConnections principal={principal} source={record?.source_config} />
    </BasicModal>
  );
}

/** The values that columns hold, each read once when somebody asks for them. */
function useColumnValues(sheet: Id) {
  const [columnOptions, setOptions] = useState<Record<string, string[]>>({});
  const [columnOptionsLoading, setLoading] = useState<Record<string, boolean>>({});
  // A ref and not state, because it changes at once: a second request made before the next render
  // already finds the column and is dropped.
  const asked = useRef(new Set<string>());
  async function onRequestColumnOptions(name: string): Promise<void> {
    // The trimmed name is the key everywhere, so ' city ' and 'city' share one request and one
    // list; a blank name asks for nothing.
    const column = name.trim();
    if (!column || asked.current.has(column)) return;
    asked.current.add(column);
    setLoading((all) => ({ ...all, [column]: true }));
    try {
      const values = normalizeColumnOptionValues(await getColumnsValue(sheet, column));
      // Requests for several columns can overlap, so each answer is merged into the latest map and
      // leaves the others' values alone.
      setOptions((all) => ({ ...all, [column]: values }));
    } catch {
      asked.current.delete(column); // the HTTP client has told the user, who may ask again
    }
    // Reached after success and failure alike, so the column doesn't remain marked as loading.
    setLoading((all) => ({ ...all, [column]: false }));
  }
  return { columnOptions, columnOptionsLoading, onRequestColumnOptions };
}

interface ColumnTableProps {
  fields: SheetField[];
  choice: ColumnChoice;
  /**
   * Receives a whole new choice; the table keeps none of its own.
   */
  onChange(choice: ColumnChoice): void;
}

/**
 * Maps a column's data type to the last part of its text key, as in 'types.date'.
 */
const KINDS = { [FieldType.date]: 'date', [FieldType.number]: 'number', [FieldType.text]: 'text' } as const;

function ColumnTable({ fields, choice, onChange }: ColumnTableProps) {
  const { t } = useTranslation('pages/permissions');
  // Undefined means that the masking rules are still being read, which the selects show as
  // loading; a failure sets an empty list and so ends that state.
  const [rules, setRules] = useState<{ value: Id; label: string }[]>();
  // Runs each time the table is mounted, thus again whenever somebody returns to the column tab.
  useEffect(() => {
    getList()
      .then((answer) => setRules(normalizeMaskingRuleOptions(answer)))
      .catch(() => setRules([]));
  }, []);
  const columns = useMemo(
    (): DynamicColumn<SheetField>[] => [
      { key: 'name', title: t('rowColumnModal.field'), dataIndex: 'name', width: 220 },
      {
        key: 'kind',
        title: t('rowColumnModal.type'),
        width: 100,
        render: (_value, { data_type }) => t(`types.${KINDS[data_type]}`),
      },
      {
        key: 'mask',
        title: t('rowColumnModal.maskingRule'),
        width: 240,
        // Masks can be chosen for text columns alone; dates and numbers get a dash whose tooltip
        // gives the reason.
        render(_value, { o_name, name, data_type }) {
          if (data_type !== FieldType.text) {
            return (
              <Tooltip
                title={t(data_type === FieldType.date ? 'rowColumnModal.noDateMask' : 'rowColumnModal.noNumberMask')}
              >
                <span>-</span>
              </Tooltip>
            );
          }
          return (
            <Select<Id>
              size="small"
              allowClear
              className="yqt-permission-mask"
              aria-label={t('rowColumnModal.maskOf', { name })}
              placeholder={t('rowColumnModal.selectMaskingRule')}
              loading={!rules}
              options={rules}
              value={choice.masks.get(o_name)}
              onChange={(rule) => {
                // Copied because the current map belongs to the choice in use; changing it
                // directly would also alter that object behind React's back.
                const masks = new Map(choice.masks);
                // Clearing the select yields undefined, which removes the entry instead of storing
                // an empty mask.
                if (rule === undefined) masks.delete(o_name);
                else masks.set(o_name, rule);
                onChange({ ...choice, masks });
              }}
            />
          );
        },
      },
    ],
    [t, rules, choice, onChange],
  );
  // Rows are identified by o_name, which is also the key in choice.shown and choice.masks, while
  // name is what people read.
  return (
    <DynamicTable
      columns={columns}
      dataSource={fields}
      rowKey="o_name"
      rowSelection={{
        selectedRows: fields.filter(({ o_name }) => choice.shown.has(o_name)),
        // The set of shown columns is rebuilt from the selected rows. The masks are carried over
        // untouched, so a column that is deselected and selected again still has its mask in this
        // dialog.
        onChange: (rows) => onChange({ ...choice, shown: new Set(rows.map(({ o_name }) => o_name)) }),
      }}
    />
  );
}
