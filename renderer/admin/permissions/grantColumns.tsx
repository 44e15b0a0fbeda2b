/*
 * Builds the columns of the permission tables: the name, a padlock for each code, the rules and
 * the way back. The builders know nothing of where rights come from; callers pass functions that
 * answer for a row, and a cell stays empty where they answer undefined. The cells with icons end
 * in IconButton, which draws a real button if it gets a click handler and a mere picture if not.
 * Leaving a handler out is thus how a table becomes read-only.
 */
import { FilterOutlined, LoadingOutlined, LockOutlined, RollbackOutlined, UnlockOutlined } from '@ant-design/icons';
import type { TFunction } from 'i18next';
import type { ReactNode } from 'react';
import type { GrantRecord } from '../../contracts/grants';
import { ellipsisLabel } from '../../shell/ui/resource/CommonTree';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import type { Pair } from './change';
import type { CodeState } from './GrantIndex';

export const WIDTHS = { code: 72, rules: 124, reset: 80 } as const;

type Translate = TFunction<'pages/permissions'>;

/** Whoever hears a padlock hears whose right it is. */
const headRow = () => ({ role: 'rowheader' });

/**
 * Fixed at the left, so the name stays in sight while the other columns scroll sideways. nameOf
 * keeps the column free of any one row type.
 */
export const nameColumn = <Row extends object>(
  title: string,
  width: number,
  nameOf: (row: Row) => string,
): DynamicColumn<Row> => ({
  ...{ key: 'name', title, width, fixed: 'left' },
  onCell: headRow,
  render: (_value, row) => ellipsisLabel(nameOf(row)),
});

interface Codes<Row> {
  /** Undefined for a code that doesn't apply, and as long as nothing is known. */
  stateOf(row: Row, code: string): CodeState | undefined;
  isChanging(row: Row, code: string): boolean;
  /** Absent for whoever may only look. */
  onToggle?(row: Row, code: string, allowed: boolean): void;
}

/** A padlock for each code. */
export function codeColumns<Row extends object>(
  codes: readonly string[],
  t: Translate,
  rights: Codes<Row>,
): DynamicColumn<Row>[] {
  const { stateOf, isChanging, onToggle } = rights;
  // One call fetches the texts of all sources as an object, from which each cell then picks by its
  // source.
  const sources = t('sources', { returnObjects: true }) as Record<CodeState['source'], string>;
  return codes.map((code) => {
    // Looked up once, not for each of the many cells.
    const title = t(`codes.${code}`, { defaultValue: code });
    // Puts the code's title into the label, because a padlock read aloud says nothing of the
    // column it stands in.
    const named = (state: 'allowed' | 'denied' | 'unset' | 'usuallyAllowed') =>
      t('labels.cell', { code: title, state: t(`labels.${state}`) });
    const names = {
      allowed: named('allowed'),
      denied: named('denied'),
      unset: named('unset'),
      usual: named('usuallyAllowed'),
    };
    return {
      key: code,
      title,
      width: WIDTHS.code,
      align: 'center',
      render(_value, row) {
        const state = stateOf(row, code);
        // Empty rather than a closed padlock, which would look like a denial.
        if (!state) return null;
        const { allowed, source, from } = state;
        // Nobody has decided anything for these two sources, so their padlocks are drawn quietly,
        // whether open or closed.
        const isSet = source !== 'unset' && source !== 'usual';
        // An unset code can still be allowed. Allowed with the source unset gives 'usual' and so
        // the label for usually allowed; not allowed with the same source gives 'unset'. With
        // other sources `allowed` alone picks the label.
        const name = source === 'unset' ? (allowed ? 'usual' : 'unset') : allowed ? 'allowed' : 'denied';
        const isBusy = isChanging(row, code);
        return (
          <IconButton
            icon={isBusy ? <LoadingOutlined /> : allowed ? <UnlockOutlined /> : <LockOutlined />}
            label={names[name]}
            hint={from ? t('labels.from', { source: sources[source], name: from }) : sources[source]}
            isActive={allowed}
            tone={isSet ? undefined : 'quiet'}
            isBusy={isBusy}
            onClick={onToggle && (() => onToggle(row, code, !allowed))}
          />
        );
      },
    };
  });
}

interface Rules<Row> {
  /** Undefined as long as nothing is known. */
  pairOf(row: Row): Pair | undefined;
  /** Says a rule for rows in words. */
  ruleText(rule: unknown): string;
  /** Absent for whoever may only look. */
  onOpen?(pair: Pair, row: Row): void;
}

/** What somebody sees of a data sheet, or may do with the records of a form. */
export function rulesColumn<Row extends object>(isForm: boolean, t: Translate, rules: Rules<Row>): DynamicColumn<Row> {
  const { pairOf, ruleText, onOpen } = rules;
  return {
    key: 'rules',
    title: t(isForm ? 'labels.formData' : 'labels.rowsAndColumns'),
    width: WIDTHS.rules,
    align: 'center',
    render(_value, row) {
      const pair = pairOf(row);
      // Folders and targets that take no permissions have no rules to show or to open.
      if (!pair || pair.target.isGroup || pair.target.disablePermission) return null;
      const { grant, elsewhere } = pair;
      // A form counts as limited as soon as its grant has a key. For a sheet only row or column
      // rules count, so a grant that merely allows a code doesn't light the icon.
      const isSet = isForm ? Object.keys(grant).length > 0 : Boolean(grant.row_permissions || grant.col_permissions);
      // His own rules are spread last and win over those from elsewhere, one by one. If elsewhere
      // has the columns a and b, and his own grant has a row rule and null for the columns, the
      // result is his row rule with the columns a and b.
      const { row_permissions: rows, col_permissions: shown } = { ...elsewhere?.grant, ...filled(grant) };
      // Parts that don't apply are false or undefined and are dropped before the lines are joined.
      // For a form only the origin of the rules can remain.
      const hints = [
        !isForm && ruleText(rows),
        !isForm && shown && t('labels.columnsShown', { count: shown.length }),
        elsewhere?.from && t('labels.rulesFrom', { name: elsewhere.from }),
      ];
      return (
        <IconButton
          icon={<FilterOutlined />}
          label={t(isSet ? 'labels.limited' : elsewhere ? 'labels.limitedElsewhere' : 'labels.notLimited')}
          hint={hints.filter(Boolean).join('\n')}
          isActive={isSet || Boolean(elsewhere)}
          onClick={onOpen && (() => onOpen(pair, row))}
        />
      );
    },
  };
}

/**
 * A null would otherwise overwrite the rule from elsewhere in the merge above.
 */
const filled = (grant: GrantRecord): GrantRecord =>
  Object.fromEntries(Object.entries(grant).filter(([, value]) => value !== null));

export interface Reset<Row> {
  /**
   * 'own' can be reset, 'inherited' is shown but can't be clicked, and undefined leaves the cell
   * empty.
   */
  stateOf(row: Row): 'own' | 'inherited' | undefined;
  isRunning(row: Row): boolean;
  run(row: Row): void;
}

/** The way back to what holds without grants of a row's own. */
export const resetColumn = <Row extends object>(
  t: Translate,
  reset: Reset<Row>,
  canEdit: boolean,
): DynamicColumn<Row> => ({
  key: 'reset',
  title: t('labels.reset'),
  width: WIDTHS.reset,
  align: 'center',
  render(_value, row) {
    const state = reset.stateOf(row);
    if (!state) return null;
    // Only a row with grants of its own has something to take back, so `run` is never called for
    // an inherited one from here.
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

/**
 * The label serves as the accessible name and as the first line of the tooltip, with the hint
 * below it.
 */
function IconButton({ icon, label, hint, isActive = false, isBusy, tone, onClick }: IconButtonProps) {
  const common = {
    className: 'yqt-permission-icon',
    'data-tone': tone ?? (isActive ? 'active' : undefined),
    'aria-label': label,
    title: hint ? `${label}\n${hint}` : label,
  };
  // A span with the role of an image can't be focused or pressed, yet its label is still read
  // aloud.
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
