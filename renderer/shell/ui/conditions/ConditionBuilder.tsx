import { Button } from 'antd';
import type { CSSProperties, Ref } from 'react';
import { useTranslation } from 'react-i18next';
import type { RowPermissionRule, RuleGroup } from '../../../contracts/grants';
import { ownValue } from '../../../kernel/records';
import { toRule } from '../../../kernel/rowRules';
import { ConditionGroups } from './ConditionGroups';
import type { ConditionColumn } from './rule';
import { type ConditionBuilderHandle, useConditionList } from './useConditionList';
import { useUserAttributes } from './userAttributes';

export type { ConditionBuilderHandle } from './useConditionList';

interface BuilderProps {
  columnList?: readonly ConditionColumn[];
  /** A hidden builder keeps its conditions. */
  visible?: boolean;
  /** What to start from, a rule or a list of groups. For another one give the builder another `key`. */
  currentGroup?: unknown;
  style?: CSSProperties;
}

export interface ConditionBuilderProps extends BuilderProps {
  /** The values that a column holds, by its `o_name`. */
  columnOptions?: Record<string, string[]>;
  columnOptionsLoading?: Record<string, boolean>;
  onRequestColumnOptions?(column: string): void;
  ref?: Ref<ConditionBuilderHandle<RowPermissionRule>>;
}

const NO_COLUMNS: readonly ConditionColumn[] = [];
const NO_VALUES: readonly string[] = [];

/**
 * Edits which rows of a data sheet somebody sees. A value is fixed, or an attribute of the reader.
 *
 *   const builder = useRef<ConditionBuilderHandle<RowPermissionRule>>(null);
 *   <ConditionBuilder ref={builder} visible columnList={columns} currentGroup={rule} />
 *   if (builder.current?.validate()) save(builder.current.getData());
 */
export function ConditionBuilder(props: ConditionBuilderProps) {
  const { columnList = NO_COLUMNS, visible = false, currentGroup, style, ref } = props;
  const { columnOptions = {}, columnOptionsLoading = {}, onRequestColumnOptions } = props;
  const list = useConditionList({ columns: columnList, currentGroup, withKinds: true, dataOf: toRule, ref });
  const attributes = useUserAttributes(visible);
  if (!visible) return null;
  return (
    <ConditionGroups
      {...{ list, attributes, style }}
      columns={columnList}
      valuesOf={({ column }) => ({
        values: ownValue(columnOptions, column) ?? NO_VALUES,
        isLoading: ownValue(columnOptionsLoading, column) === true,
        request: () => onRequestColumnOptions?.(column),
      })}
    />
  );
}

/** What the plain builder keeps. */
export interface ConditionListData {
  conditionList: RuleGroup[];
}

export interface ConditionFilterBuilderProps extends BuilderProps {
  /** Shows the conditions in words below the list. */
  showGroupList?: boolean;
  /** With it the builder has a save button. */
  onSave?(data: ConditionListData): void;
  ref?: Ref<ConditionBuilderHandle<ConditionListData>>;
}

const asList = (conditionList: RuleGroup[]): ConditionListData => ({ conditionList });

/** The same for filters whose values are always fixed. The author may read a column as another kind of value. */
export function ConditionFilterBuilder(props: ConditionFilterBuilderProps) {
  const { columnList = NO_COLUMNS, visible = false, currentGroup, style, showGroupList = false, onSave, ref } = props;
  const { t } = useTranslation('common');
  const list = useConditionList({ columns: columnList, currentGroup, withKinds: false, dataOf: asList, ref });
  if (!visible) return null;
  return (
    <ConditionGroups {...{ list, style }} columns={columnList}>
      {showGroupList && list.groups.length > 0 && <p className="yqt-conditions-text">{list.getFilterDescribe()}</p>}
      {onSave && <Button onClick={() => onSave(list.getData())}>{t('baocun')}</Button>}
    </ConditionGroups>
  );
}
