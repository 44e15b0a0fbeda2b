/*
 * Shows a grid of squares in a panel and inserts a table as large as the square that is clicked.
 * Hover and focus write the size into state, which marks the squares up to it and fills the line
 * below. A click closes the panel and hands the insert command to the caller's run.
 */
import { TableOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { Command } from 'prosemirror-state';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChoicePanel } from '../../../../shell/ui/menu/ChoicePanel';
import { insertTable } from '../commands';

const SIDE = 6;
/**
 * Squares run row by row and count from 1: place 8 gives row floor(8 / 6) + 1 = 2 and column 8 % 6
 * + 1 = 3.
 */
const places = Array.from({ length: SIDE * SIDE }, (_, place) => ({
  row: Math.floor(place / SIDE) + 1,
  column: (place % SIDE) + 1,
}));

/** How large a new table shall be. */
export function TablePicker({ run }: { run(command: Command): void }) {
  const { t } = useTranslation('components/richText');
  // Zero stands for no choice yet: no square is marked, since rows and columns start at 1, and the
  // output shows a blank.
  const [size, setSize] = useState({ row: 0, column: 0 });
  const grid = (close: () => void) => (
    <div className="yqt-document-table-picker">
      <div>
        {places.map(({ row, column }) => (
          <button
            key={`${row} ${column}`}
            type="button"
            aria-label={`${row} × ${column}`}
            className={row <= size.row && column <= size.column ? 'yqt-document-table-in' : undefined}
            onMouseEnter={() => setSize({ row, column })}
            onFocus={() => setSize({ row, column })}
            onClick={() => {
              close();
              run(insertTable(row, column));
            }}
          />
        ))}
      </div>
      <output>{size.row ? `${size.row} × ${size.column}` : ' '}</output>
    </div>
  );
  // The size goes back to zero whenever the panel opens or closes. Preventing mousedown keeps the
  // focus, and with it the selection, in the text.
  return (
    <ChoicePanel content={grid} onOpenChange={() => setSize({ row: 0, column: 0 })}>
      <Button
        type="text"
        size="small"
        icon={<TableOutlined />}
        title={t('insertTable')}
        aria-label={t('insertTable')}
        onMouseDown={(event) => event.preventDefault()}
      />
    </ChoicePanel>
  );
}
