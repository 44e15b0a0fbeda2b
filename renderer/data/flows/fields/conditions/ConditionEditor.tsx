/*
 * Edits groups of conditions: rows within a group are joined by "and", groups by "or". It holds no
 * state: each edit builds a new list of groups and passes it to `onChange`, and the new `groups`
 * prop brings the result back. A row reports a whole new condition or its removal, its group is
 * rebuilt from that, and `changeGroup` puts the group into the list.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, Select } from 'antd';
import { Fragment, memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Option } from '../../form/types';
import { ReferenceText } from '../../references/ReferenceText';
import { type Condition, type ConditionGroups, hasRightSide, newCondition } from './conditions';

interface ConditionEditorProps {
  /**
   * Treated as read-only. An empty list shows just the button that adds a group.
   */
  groups: ConditionGroups;
  /**
   * Gets the complete new list, not the part that changed.
   */
  onChange(groups: ConditionGroups): void;
  operators: Option[];
  /** The three parts of a condition stand in one line. */
  isHorizontal?: boolean;
  /**
   * Locks the texts, the operators and the buttons that add or remove.
   */
  disabled?: boolean;
}

export function ConditionEditor({ groups, onChange, operators, isHorizontal, disabled }: ConditionEditorProps) {
  const { t } = useTranslation('pages/flowForm');
  // An empty group is dropped from the list, so removing its last condition removes the group too,
  // and "remove group" simply passes an empty one. With groups [A, B], an empty group at place 0
  // leaves [B]; a changed group there gives [A2, B]. `with` and `filter` both return new arrays,
  // so the old list stays as it was, which a caller that keeps the old value or memoizes on it
  // relies on.
  const changeGroup = (place: number, group: Condition[]) =>
    onChange(group.length ? groups.with(place, group) : groups.filter((_, index) => index !== place));
  return (
    <div className="yqt-flow-conditions">
      {groups.map((group, place) => (
        <Fragment key={place}>
          {place > 0 && <div className="yqt-flow-conditions-or">{t('or')}</div>}
          <section className="yqt-flow-conditions-group" aria-label={t('conditionGroup', { number: place + 1 })}>
            {group.map((condition, index) => (
              <Fragment key={index}>
                {index > 0 && <div className="yqt-flow-conditions-and">{t('and')}</div>}
                <ConditionRow
                  {...{ condition, operators, isHorizontal, disabled }}
                  onChange={(next) => changeGroup(place, group.with(index, next))}
                  onRemove={() =>
                    changeGroup(
                      place,
                      group.filter((_, other) => other !== index),
                    )
                  }
                />
              </Fragment>
            ))}
            <div className="yqt-flow-commands">
              <Button
                type="link"
                size="small"
                icon={<PlusOutlined />}
                disabled={disabled}
                onClick={() => changeGroup(place, [...group, newCondition()])}
              >
                {t('addCondition')}
              </Button>
              <Button type="link" size="small" disabled={disabled} onClick={() => changeGroup(place, [])}>
                {t('removeGroup')}
              </Button>
            </div>
          </section>
        </Fragment>
      ))}
      <Button
        type="dashed"
        size="small"
        icon={<PlusOutlined />}
        disabled={disabled}
        onClick={() => onChange([...groups, [newCondition()]])}
      >
        {t('addGroup')}
      </Button>
    </div>
  );
}

/**
 * What a row needs to edit one condition. It doesn't know its place; the callbacks from the editor
 * carry that.
 */
interface ConditionRowProps {
  condition: Condition;
  operators: Option[];
  isHorizontal?: boolean;
  disabled?: boolean;
  /**
   * Gets a new triple in which one part differs from `condition`.
   */
  onChange(condition: Condition): void;
  /**
   * The editor filters the row out, and its group with it if this was the last one.
   */
  onRemove(): void;
}

const ConditionRow = memo(function ConditionRow(props: ConditionRowProps) {
  const { condition, operators, isHorizontal, disabled, onChange, onRemove } = props;
  const { t } = useTranslation('pages/flowForm');
  // A condition is a triple in this order, and each control below rebuilds it with its own part
  // replaced. Changing the operator keeps the right side even when the new operator hides it, so
  // going back to the former operator shows the text again.
  const [left, operator, right] = condition;
  return (
    <div className={`yqt-flow-condition ${isHorizontal ? 'yqt-flow-condition-wide' : ''}`}>
      <ReferenceText
        value={left}
        label={t('left')}
        disabled={disabled}
        onChange={(next) => onChange([next, operator, right])}
      />
      <Select
        value={operator}
        options={operators}
        aria-label={t('operator')}
        disabled={disabled}
        popupMatchSelectWidth={false}
        onChange={(next) => onChange([left, next, right])}
      />
      {hasRightSide(operator) && (
        <div className="yqt-flow-condition-right">
          <ReferenceText
            value={right}
            label={t('right')}
            disabled={disabled}
            onChange={(next) => onChange([left, operator, next])}
          />
        </div>
      )}
      <Button
        type="text"
        icon={<DeleteOutlined />}
        aria-label={t('removeCondition')}
        disabled={disabled}
        onClick={onRemove}
      />
    </div>
  );
});
