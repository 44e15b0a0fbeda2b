/*
 * Edits addresses as rows, below a read-only line that joins them with commas. The rows are local
 * state, and `of` remembers the value they belong to, so the parent's echo of an edit can be told
 * from a new value. Edits pass through change, which reports filled rows only; addRow touches
 * local state alone, so the parent never hears of a blank row.
 */
import { MinusCircleOutlined, PlusCircleOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { addressesIn, isAddress } from './record';

interface EmailListInputProps {
  id?: string;
  value?: string[] | string;
  onChange?(addresses: string[]): void;
  placeholder?: string;
}

interface Row {
  /** Keeps the caret where it is while rows around it go. */
  key: number;
  text: string;
}

/**
 * One counter serves all inputs of this kind, so rows of different fields don't share keys either.
 */
let lastKey = 0;
const newRow = (text = ''): Row => {
  lastKey += 1;
  return { key: lastKey, text };
};

/** Addresses, each on a line of its own. An empty line is none. */
export function EmailListInput({ id, value, onChange, placeholder }: EmailListInputProps) {
  const { t } = useTranslation('pages/datapush');
  const [shown, setShown] = useState(() => ({ of: value, rows: addressesIn(value).map(newRow) }));
  // Compares by reference: anything but the array last sent rebuilds the rows with new keys.
  // Setting state during rendering ends here because the next pass finds both equal.
  if (shown.of !== value) setShown({ of: value, rows: addressesIn(value).map(newRow) });
  const { rows } = shown;

  function change(next: Row[]): void {
    // Clearing a row's text therefore removes the row. Spaces around other texts are kept.
    const filled = next.filter(({ text }) => text.trim());
    const addresses = filled.map(({ text }) => text);
    // Must be the very array given to onChange; with a copy, the next render would rebuild the
    // rows and the caret would be lost.
    setShown({ of: addresses, rows: filled });
    onChange?.(addresses);
  }

  const addRow = () => setShown({ ...shown, rows: [...rows, newRow()] });
  return (
    <div className="yqt-email-list">
      <div>
        <Input
          id={id}
          readOnly
          value={rows
            .map(({ text }) => text)
            .filter((text) => text.trim())
            .join()}
          onClick={() => rows.length === 0 && addRow()} // whoever clicks there wants to write
        />
        <Button type="text" icon={<PlusCircleOutlined />} aria-label={t('task.addAddress')} onClick={addRow} />
      </div>
      {rows.map(({ key, text }, place) => (
        <div key={key}>
          <Input
            autoFocus={!text}
            type="email"
            status={text && !isAddress(text) ? 'error' : undefined}
            placeholder={placeholder}
            aria-label={placeholder}
            value={text}
            onChange={({ target }) => change(rows.with(place, { key, text: target.value }))}
          />
          <Button
            type="text"
            icon={<MinusCircleOutlined />}
            aria-label={t('task.removeAddress', { address: text })}
            onClick={() => change(rows.toSpliced(place, 1))}
          />
        </div>
      ))}
    </div>
  );
}
