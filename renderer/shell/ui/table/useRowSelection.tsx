import { Checkbox } from 'antd';
import { type Key, type MouseEvent, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { GridColumn } from './gridColumns';

/** Rows of other pages stay chosen until the page lets them go. */
export interface RowSelection<Row extends object> {
  selectedRows: Row[];
  onChange(rows: Row[]): void;
  /** Another row takes the place of the chosen one, and there is no box for all. */
  isSingle?: boolean;
  /** A row for which it gives false has no check box. */
  isSelectable?(row: Row): boolean;
  /** Merges check boxes, as a column's own `onCell` does cells. */
  onCell?: GridColumn<Row>['onCell'];
}

const SELECTION_WIDTH = 44;

/** The column of check boxes. With the shift key a click chooses all rows from the last clicked one. */
export function useRowSelection<Row extends object>(
  selection: RowSelection<Row> | undefined,
  rows: readonly Row[],
  keyOf: (row: Row) => Key,
) {
  const { t } = useTranslation('common');
  const lastClicked = useRef<Key>(undefined);
  const { selectedRows, onChange, isSingle, isSelectable, onCell } = selection ?? {};
  return useMemo(() => {
    if (!selectedRows || !onChange) return {};
    const selectedKeys = new Set(selectedRows.map(keyOf));
    const selectable = isSelectable ? rows.filter(isSelectable) : rows;
    const chosenHere = selectable.filter((row) => selectedKeys.has(keyOf(row))).length;

    const choose = (some: readonly Row[], chosen: boolean) => {
      const keys = new Set(some.map(keyOf));
      const others = selectedRows.filter((row) => !keys.has(keyOf(row)));
      onChange(chosen ? [...others, ...some] : others);
    };

    function click(index: number, { currentTarget, shiftKey }: MouseEvent<HTMLInputElement>): void {
      const row = rows[index] as Row;
      if (isSingle) {
        onChange?.(currentTarget.checked ? [row] : []);
        return;
      }
      const last = rows.findIndex((row) => keyOf(row) === lastClicked.current);
      const from = shiftKey && last >= 0 ? last : index;
      const range = rows.slice(Math.min(from, index), Math.max(from, index) + 1);
      choose(isSelectable ? range.filter(isSelectable) : range, currentTarget.checked);
      lastClicked.current = keyOf(row);
    }

    const column: GridColumn<Row> = {
      key: 'selection',
      width: SELECTION_WIDTH,
      fixed: 'left',
      align: 'center',
      title: !isSingle && (
        <Checkbox
          aria-label={t('quanxuan')}
          checked={selectable.length > 0 && chosenHere === selectable.length}
          indeterminate={chosenHere > 0 && chosenHere < selectable.length}
          disabled={!selectable.length}
          onChange={({ target }) => choose(selectable, target.checked)}
        />
      ),
      // A plain box, because a list draws many of them while it scrolls.
      render: (_value, row, index) =>
        (!isSelectable || isSelectable(row)) && (
          <input
            type="checkbox"
            className="yqt-grid-check"
            aria-label={t('xuanze')}
            checked={selectedKeys.has(keyOf(row))}
            onClick={(event) => click(index, event)}
            readOnly
          />
        ),
      onCell,
    };
    return { column, selectedKeys };
  }, [selectedRows, onChange, isSingle, isSelectable, onCell, rows, keyOf, t]);
}
