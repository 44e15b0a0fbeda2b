import { FilterOutlined, LoadingOutlined, LockOutlined, RollbackOutlined, UnlockOutlined } from '@ant-design/icons';
import { type Key, type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ExplicitPermission, FormRights, GrantRecord } from '../../contracts/grants';
import { joinRecords, joinValues } from '../../kernel/join';
import { getExplicitPermissions } from '../../services/permission';
import { grantOn, upsertRpPt } from '../../shell/core/explicitPermissions';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { listText } from '../../shell/core/translations';
import { useRuleText } from '../../shell/ui/conditions/useDictionary';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useElementSize } from '../../shell/ui/hooks/useElementSize';
import { ellipsisLabel } from '../../shell/ui/resource/CommonTree';
import { type SaveRequest, saveChanges } from '../../shell/ui/saving/saveChanges';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import type { TablePaging } from '../../shell/ui/table/useTablePagination';
import { getPermissionsKey } from './catalogue';
import { type CodeState, ownCodes, type Principal } from './GrantIndex';
import type { TargetNode } from './resourceTree';
import { joinColumnRules } from './rules/columnRule';
import { FormDataPermissionModal, readRights } from './rules/FormDataPermissionModal';
import { RowColumnPermissionModal, type SheetRules } from './rules/RowColumnPermissionModal';
import { TreeTable } from './TreeTable';
import type { Grants } from './useGrants';
import type { RulesFromElsewhere } from './verdicts';

/** What a click writes. Unless a view says otherwise, it is the clicked code alone. */
export interface Change {
  permissions: GrantRecord;
  clear_permissions?: ExplicitPermission[];
}

/** Who gets what by a change in a row, and what he has of his own there. */
export interface Pair {
  principal: Principal;
  /** The principal's name, with which a person is told from others. */
  who: string;
  target: TargetNode;
  grant: GrantRecord;
  /** Rules that hold beside or in place of his own. */
  elsewhere?: RulesFromElsewhere;
}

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
  reset?: { stateOf(row: Row): 'own' | 'inherited' | undefined; isRunning(row: Row): boolean; run(row: Row): void };
  expandedKeys?: ReadonlySet<Key>;
  onExpand?(keys: ReadonlySet<Key>): void;
  pagination?: TablePaging;
  /** What is allowed where nobody has set anything, as far as that is known for all rows. */
  usualCodes?: readonly string[];
}

/** Whoever hears a padlock hears whose right it is. */
const headRow = () => ({ role: 'rowheader' });
const WIDTHS = {
  name: { least: 140, readable: 260, most: 360 },
  code: 72,
  rules: 124,
  reset: 80,
  scrollBar: 10,
} as const;

/** The one table of all views: a padlock for each code, the rules of a data sheet, the rights to a form. */
export function GrantTable<Row extends { children?: unknown }>(props: GrantTableProps<Row>) {
  const { module, grants, rows, onRetryRows, rowKey, title, nameOf, stateOf, pairOf, changeOf, reset } = props;
  const { t } = useTranslation('pages/permissions');
  const message = useMessage();
  const ruleText = useRuleText();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_permission.f_permission_edit);
  /** As it was when its dialog was opened. */
  const [edited, setEdited] = useState<Pair & { row: Row }>();
  const codes = props.codes ?? getPermissionsKey(module);
  const keyOf = (row: Row) => (row as Record<string, unknown>)[rowKey];

  const save = ({ principal, target, grant }: Pair, { permissions, clear_permissions }: Change) =>
    upsertRpPt({
      module_type: module,
      principal_type: principal.type,
      principal_id: principal.id,
      target_type: target.isGroup ? 'folder' : 'resource',
      instance_id: target.id,
      permissions,
      known: grant,
      clear_permissions,
    });

  async function toggle(row: Row, code: string, allowed: boolean): Promise<void> {
    const cell = cellOf(keyOf(row), code);
    if (grants.isChanging(cell)) return;
    const pair = pairOf(row);
    const change = changeOf ? await changeOf(row, code, allowed) : () => only(code, allowed);
    if (pair && change) await grants.click(cell, allowed, () => save(pair, change()));
  }

  /** The codes that a row sets itself, with what a click has changed since the table was read. */
  function codesNow(row: Row, { grant }: Pick<Pair, 'grant'>): GrantRecord {
    const all = getPermissionsKey(module);
    const clicked = all.flatMap((code) => {
      const allowed = grants.savedState(cellOf(keyOf(row), code));
      return allowed === undefined ? [] : [[code, allowed ? 'allow' : 'deny']];
    });
    return { ...ownCodes(grant, all), ...Object.fromEntries(clicked) };
  }

  /** Saves the rules of the open dialog, which stays open unless they are there. */
  async function saveRules<Rules extends object>(request: RuleChange<Rules>): Promise<void> {
    if (!edited) return;
    const { rules, rulesOf, join, nameOf: names, texts, hasCodes } = request;
    const { principal, target, row } = edited;
    let { grant } = edited;
    const saved = await saveChanges<Rules, GrantRecord>({
      record: ['rights', module, principal.type, principal.id, target.isGroup, target.id].join(' '),
      known: rulesOf(grant),
      value: rules,
      async read() {
        const query = { module, principal_type: principal.type, principal_id: principal.id };
        const { permissions } = await getExplicitPermissions(query, { isShown: false });
        const own = {
          target_type: target.isGroup ? ('folder' as const) : ('resource' as const),
          instance_id: target.id,
        };
        grant = grantOn(own, permissions)?.permissions ?? {};
        return grant;
      },
      partsOf: rulesOf,
      async write(changes) {
        // Put together when it goes out, after the clicks before it.
        const record = () =>
          ({ ...(hasCodes && codesNow(row, { grant })), ...rulesOf(grant), ...changes }) as GrantRecord;
        const isSaved = await grants.change(() => save({ ...edited, grant }, { permissions: record() }), texts.failed);
        if (!isSaved) throw REFUSED;
      },
      join,
      nameOf: names,
    }).catch((failure) => {
      if (failure !== REFUSED) throw failure; // the user has been told
    });
    if (!saved) return;
    message.success(texts.saved);
    setEdited(undefined);
  }

  const hasFailed = grants.hasFailed || Boolean(onRetryRows);
  const retry = () => {
    onRetryRows?.();
    if (grants.hasFailed) void grants.reload();
  };

  const hasRules = module === 'data_asset' || module === 'form_data';
  const [box, { width }] = useElementSize<HTMLDivElement>();
  const others =
    codes.length * WIDTHS.code + (hasRules ? WIDTHS.rules : 0) + (reset ? WIDTHS.reset : 0) + WIDTHS.scrollBar;
  const { least, readable, most } = WIDTHS.name;
  /** In a small window names give way, so that the first padlocks can be seen; in a wider one the last padlocks do. */
  const nameWidth = Math.max(least, Math.min(readable, width * 0.4), Math.min(most, width - others));

  const columns = useMemo(() => {
    // Looked up once, not for each of the many cells.
    const cellName = (code: string, state: string) => t('labels.cell', { code: t(`codes.${code}`), state });
    const names = Object.fromEntries(
      codes.map((code) => [
        code,
        {
          allowed: cellName(code, t('labels.allowed')),
          denied: cellName(code, t('labels.denied')),
          unset: cellName(code, t('labels.unset')),
          usual: cellName(code, t('labels.usuallyAllowed')),
        },
      ]),
    );
    const sources = t('sources', { returnObjects: true }) as Record<CodeState['source'], string>;
    const list: DynamicColumn<Row>[] = [
      {
        key: 'name',
        title,
        width: nameWidth,
        fixed: 'left',
        onCell: headRow,
        render: (_value, row) => ellipsisLabel(nameOf(row)),
      },
      ...codes.map(
        (code): DynamicColumn<Row> => ({
          key: code,
          title: t(`codes.${code}`),
          width: WIDTHS.code,
          align: 'center',
          render(_value, row) {
            const state = stateOf(row, code);
            if (!state) return null;
            const { allowed, source, from } = state;
            const isSet = source !== 'unset' && source !== 'usual';
            const name = source === 'unset' ? (allowed ? 'usual' : 'unset') : allowed ? 'allowed' : 'denied';
            const isBusy = grants.isChanging(cellOf(keyOf(row), code));
            return (
              <IconButton
                icon={isBusy ? <LoadingOutlined /> : allowed ? <UnlockOutlined /> : <LockOutlined />}
                label={names[code]?.[name] ?? ''}
                hint={from ? t('labels.from', { source: sources[source], name: from }) : sources[source]}
                isActive={allowed}
                tone={isSet ? undefined : 'quiet'}
                isBusy={isBusy}
                onClick={canEdit ? () => toggle(row, code, !allowed) : undefined}
              />
            );
          },
        }),
      ),
    ];
    if (hasRules) {
      const isForm = module === 'form_data';
      list.push({
        key: 'rules',
        title: t(isForm ? 'labels.formData' : 'labels.rowsAndColumns'),
        width: WIDTHS.rules,
        align: 'center',
        render(_value, row) {
          const pair = pairOf(row);
          if (!pair || pair.target.isGroup || pair.target.disablePermission) return null;
          const { elsewhere } = pair;
          const isSet = isForm
            ? Object.keys(pair.grant).length > 0
            : Boolean(pair.grant.row_permissions || pair.grant.col_permissions);
          const label = t(isSet ? 'labels.limited' : elsewhere ? 'labels.limitedElsewhere' : 'labels.notLimited');
          const { row_permissions: rows, col_permissions: shown } = { ...elsewhere?.grant, ...filled(pair.grant) };
          const hints = [
            !isForm && ruleText(rows),
            !isForm && shown && t('labels.columnsShown', { count: shown.length }),
            elsewhere?.from && t('labels.rulesFrom', { name: elsewhere.from }),
          ];
          return (
            <IconButton
              icon={<FilterOutlined />}
              label={label}
              hint={hints.filter(Boolean).join('\n')}
              isActive={isSet || Boolean(elsewhere)}
              onClick={canEdit ? () => setEdited({ ...pair, row }) : undefined}
            />
          );
        },
      });
    }
    if (reset) {
      list.push({
        key: 'reset',
        title: t('labels.reset'),
        width: WIDTHS.reset,
        align: 'center',
        render(_value, row) {
          const state = reset.stateOf(row);
          if (!state) return null;
          const isOwn = state === 'own';
          return (
            <IconButton
              icon={reset.isRunning(row) ? <LoadingOutlined /> : <RollbackOutlined />}
              label={t(isOwn ? 'labels.resetToInherited' : 'labels.setAbove')}
              tone={isOwn ? 'warning' : 'quiet'}
              onClick={isOwn && canEdit ? () => reset.run(row) : undefined}
            />
          );
        },
      });
    }
    return list;
  }, [module, props.codes, grants, title, nameWidth, nameOf, stateOf, pairOf, changeOf, reset, ruleText, canEdit, t]);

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
      {edited && module === 'data_asset' && (
        <RowColumnPermissionModal
          principal={edited.principal}
          who={edited.who}
          sheet={edited.target}
          grant={edited.grant}
          onCancel={() => setEdited(undefined)}
          onOk={(rules, fields) =>
            saveRules<SheetRules>({
              rules,
              rulesOf: ({ row_permissions = null, col_permissions = null }) => ({ row_permissions, col_permissions }),
              hasCodes: true,
              join: { col_permissions: joinColumnRules(fields) },
              nameOf: { row_permissions: t('rowColumnModal.row'), col_permissions: t('rowColumnModal.column') },
              texts: { saved: t('messages.updatePermissionSuccess') },
            })
          }
        />
      )}
      {edited && module === 'form_data' && (
        <FormDataPermissionModal
          who={edited.who}
          form={edited.target}
          grant={edited.grant}
          onCancel={() => setEdited(undefined)}
          onOk={(rules) =>
            saveRules<FormRights>({
              rules,
              rulesOf: readRights,
              join: { operations: joinValues, fields: joinRecords() },
              nameOf: {
                operations: t('formData.operations'),
                scope: t('formData.scope'),
                fields: t('formData.field'),
              },
              texts: { saved: t('messages.saveFormDataPermSuccess'), failed: t('messages.saveFormDataPermFail') },
            })
          }
        />
      )}
    </div>
  );
}

const NO_ROWS: never[] = [];
const REFUSED = Symbol('refused');

interface RuleChange<Rules extends object> extends Pick<SaveRequest<Rules>, 'join' | 'nameOf'> {
  rules: Rules;
  rulesOf(grant: GrantRecord): Rules;
  /** The grant also has codes, which stay. */
  hasCodes?: boolean;
  texts: { saved: string; failed?: string };
}

const filled = (grant: GrantRecord): GrantRecord =>
  Object.fromEntries(Object.entries(grant).filter(([, value]) => value !== null));

export const cellOf = (row: unknown, code: string) => `${row}:${code}`;

const only = (code: string, allowed: boolean): Change => ({ permissions: { [code]: allowed ? 'allow' : 'deny' } });

interface IconButtonProps {
  icon: ReactNode;
  label: string;
  hint?: string;
  isActive?: boolean;
  isBusy?: boolean;
  tone?: 'warning' | 'quiet';
  /** Without it nothing can be changed here. */
  onClick?(): void;
}

function IconButton({ icon, label, hint, isActive = false, isBusy, tone, onClick }: IconButtonProps) {
  const common = {
    className: 'yqt-permission-icon',
    'data-tone': tone ?? (isActive ? 'active' : undefined),
    'aria-label': label,
    title: hint ? `${label}\n${hint}` : label,
  };
  if (!onClick) {
    return (
      <span role="img" {...common}>
        {icon}
      </span>
    );
  }
  return (
    <button type="button" aria-busy={isBusy || undefined} {...common} onClick={onClick}>
      {icon}
    </button>
  );
}
