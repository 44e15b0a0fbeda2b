/*
 * Draws the groups of conditions that `list` holds, with buttons to add a group or clear all. It
 * keeps no state: each edit calls a function of `list` with the group's place and, inside a group,
 * the condition's position, and the result comes back with the next render.
 */
import { Button, Select } from 'antd';
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConditionParam } from '../../../contracts/grants';
import { ConditionRow, connectorsOf } from './ConditionRow';
import type { ColumnValues } from './ConditionValue';
import type { ConditionColumn } from './rule';
import type { useConditionList } from './useConditionList';
import type { UserAttribute } from './userAttributes';
import './conditions.css';

interface ConditionGroupsProps {
  list: ReturnType<typeof useConditionList>;
  columns: readonly ConditionColumn[];
  /**
   * Without it a fixed text value is typed freely instead of chosen from the column's values.
   */
  valuesOf?(condition: ConditionParam): ColumnValues;
  /**
   * Even an empty list counts as present and gives the rows a choice of value kind instead of data
   * type.
   */
  attributes?: readonly UserAttribute[];
  style?: CSSProperties;
  children?: ReactNode;
}

/** The buttons and the groups of both builders. */
export function ConditionGroups({ list, columns, valuesOf, attributes, style, children }: ConditionGroupsProps) {
  const { t } = useTranslation('components/conditions');
  // The functions of `list` edit this same array, so the places used below fit it.
  const { groups, isMarked } = list;
  // Places serve as keys because groups and conditions have no id: after a deletion a row's
  // component goes on with its neighbour's condition, so what it shows has to come from its props.
  // A group's `logic` stands before the group, hence none for the first, while a condition's
  // `logic` joins it to the one after it.
  return (
    <div className="yqt-conditions" style={style}>
      <div className="yqt-conditions-bar">
        <Button type="primary" onClick={list.addGroup}>
          {t('addGroup')}
        </Button>
        <Button type="link" disabled={groups.length === 0} onClick={list.clear}>
          {t('clear')}
        </Button>
      </div>
      {groups.length === 0 && <p className="yqt-conditions-none">{t('none')}</p>}
      {groups.map(({ logic = 1, params }, place) => (
        <div key={place} className="yqt-conditions-group">
          {place > 0 && (
            <Select<1 | 2>
              className="yqt-condition-connector"
              aria-label={t('groupConnector')}
              options={connectorsOf(t)}
              value={logic}
              onChange={(code) => list.setConnector(place, code)}
            />
          )}
          <ul>
            {params.map((condition, position) => (
              <ConditionRow
                key={position}
                {...{ condition, columns, attributes, isMarked }}
                columnValues={valuesOf?.(condition)}
                isJoined={position < params.length - 1}
                onChange={(next) => list.changeCondition(place, position, next)}
                onAdd={() => list.addCondition(place, position)}
                onDelete={() => list.deleteCondition(place, position)}
              />
            ))}
          </ul>
        </div>
      ))}
      {children}
    </div>
  );
}
