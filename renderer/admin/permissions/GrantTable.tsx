import { LockOutlined } from '@ant-design/icons';
import { type Key, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { listText } from '../../shell/core/translations';
import { useRuleText } from '../../shell/ui/conditions/useDictionary';
import { useElementSize } from '../../shell/ui/hooks/useElementSize';
import type { TablePaging } from '../../shell/ui/table/useTablePagination';
import { getPermissionsKey } from './catalogue';
import { type Change, cellOf, type Pair, saveChange } from './change';
import type { CodeState } from './GrantIndex';
import { codeColumns, nameColumn, type Reset, resetColumn, rulesColumn, WIDTHS } from './grantColumns';
import { RuleDialog } from './rules/RuleDialog';
import { TreeTable } from './TreeTable';
import type { Grants } from './useGrants';

interface GrantTableProps<Row extends { children?: unknown }> {
  module: string;
  grants: Grants<unknown>;
  /** Undefined while they are read. They stay in view while the rights on them are read anew. */
  rows: readonly Row[] | undefined;
  /** Only after the rows could not be read. */
  onRetryRows?(): unknown;
  /** What the rows are, such as a module: others begin at the top. */
  subject: string;
  rowKey: string;
  /** The codes to show, where some apply to no row. */
  codes?: readonly string[];
  /** The heading of the names. */
  title: string;
  nameOf(row: Row): string;
  /** Undefined for a code that doesn't apply, and as long as nothing is known. */
  stateOf(row: Row, code: string): CodeState | undefined;
  /** Undefined as long as nothing is known. */
  pairOf(row: Row): Pair | undefined;
  /** Undefined when the user has thought better of it. The change itself is put together when it goes out. */
  changeOf?(row: Row, code: string, allowed: boolean): Promise<(() => Change) | undefined>;
  /** Whether a row can go back to what holds without grants of its own. */
  reset?: Reset<Row>;
  expandedKeys?: ReadonlySet<Key>;
  onExpand?(keys: ReadonlySet<Key>): void;
  pagination?: TablePaging;
  /** What is allowed where nobody has set anything, as far as that is known for all rows. */
  usualCodes?: readonly string[];
}

const NAME = { least: 140, readable: 260, most: 360 } as const;
const SCROLL_BAR = 10;

/** The one table of all views: a padlock for each code, the rules of a data sheet, the rights to a form. */
export function GrantTable<Row extends { children?: unknown }>(props: GrantTableProps<Row>) {
  const { module, grants, rows, onRetryRows, rowKey, title, nameOf, stateOf, pairOf, changeOf, reset } = props;
  const { t } = useTranslation('pages/permissions');
  const ruleText = useRuleText();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_permission.f_permission_edit);
  /** As it was when its dialog was opened. */
  const [edited, setEdited] = useState<{ pair: Pair; row: unknown }>();
  const codes = props.codes ?? getPermissionsKey(module);
  const keyOf = (row: Row) => (row as Record<string, unknown>)[rowKey];

  async function toggle(row: Row, code: string, allowed: boolean): Promise<void> {
    const cell = cellOf(keyOf(row), code);
    if (grants.isChanging(cell)) return;
    const pair = pairOf(row);
    const change = changeOf ? await changeOf(row, code, allowed) : () => only(code, allowed);
    if (pair && change) await grants.click(cell, allowed, () => saveChange(module, pair, change()));
  }

  const open = (pair: Pair, row: Row) => setEdited({ pair, row: keyOf(row) });

  const hasFailed = grants.hasFailed || Boolean(onRetryRows);
  const retry = () => {
    onRetryRows?.();
    if (grants.hasFailed) void grants.reload();
  };

  const hasRules = module === 'data_asset' || module === 'form_data';
  const [box, { width }] = useElementSize<HTMLDivElement>();
  const others = codes.length * WIDTHS.code + (hasRules ? WIDTHS.rules : 0) + (reset ? WIDTHS.reset : 0) + SCROLL_BAR;
  const { least, readable, most } = NAME;
  /** In a small window names give way, so that the first padlocks can be seen; in a wider one the last padlocks do. */
  const nameWidth = Math.max(least, Math.min(readable, width * 0.4), Math.min(most, width - others));

  const columns = useMemo(
    () => [
      nameColumn(title, nameWidth, nameOf),
      ...codeColumns<Row>(codes, t, {
        stateOf,
        isChanging: (row, code) => grants.isChanging(cellOf(keyOf(row), code)),
        onToggle: canEdit ? toggle : undefined,
      }),
      ...(hasRules
        ? [rulesColumn<Row>(module === 'form_data', t, { pairOf, ruleText, onOpen: canEdit ? open : undefined })]
        : []),
      ...(reset ? [resetColumn<Row>(t, reset, canEdit)] : []),
    ],
    [module, props.codes, grants, title, nameWidth, nameOf, stateOf, pairOf, changeOf, reset, ruleText, canEdit, t],
  );

  return (
    <div ref={box} className="yqt-permission-table">
      {!hasFailed && codes.length > 0 && (
        <p className="yqt-permission-usual">
          <LockOutlined aria-hidden />
          {props.usualCodes
            ? t(props.usualCodes.length > 0 ? 'labels.usualCodes' : 'labels.usuallyNothing', {
                codes: listText(props.usualCodes.map((code) => t(`codes.${code}`))),
              })
            : t('labels.usualRule')}
        </p>
      )}
      <TreeTable<Row>
        columns={columns}
        dataSource={hasFailed || !rows ? NO_ROWS : rows}
        rowKey={rowKey}
        subject={props.subject}
        loading={!hasFailed && (grants.isLoading || !rows)}
        onRetry={hasFailed ? retry : undefined}
        expandedKeys={props.expandedKeys}
        onExpand={props.onExpand}
        pagination={props.pagination}
        tableProps={{ locale: { emptyText: t('labels.nothing') } }}
      />
      {edited && <RuleDialog {...{ module, grants, ...edited }} onClose={() => setEdited(undefined)} />}
    </div>
  );
}

const NO_ROWS: never[] = [];

const only = (code: string, allowed: boolean): Change => ({ permissions: { [code]: allowed ? 'allow' : 'deny' } });
