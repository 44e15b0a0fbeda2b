/*
 * Draws a list of pairs as editable rows and reports each edit as a complete new list. The parent
 * owns the pairs; a row only tells its place and its new pair, and PairRows puts that into a copy
 * of the list. The callback given to the rows keeps its identity, so that memoized rows whose pair
 * is the same needn't render again when another one is edited.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { memo, type ReactNode, useCallback, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { Pair } from '../../form/pairs';
import { ReferenceText } from '../../references/ReferenceText';

interface PairRowsProps {
  pairs: readonly Pair[];
  /**
   * Gets the whole list after the edit, not just the changed pair.
   */
  onChange(pairs: Pair[]): void;
  /** The places whose key can't stay as it is. */
  wrong?: readonly boolean[];
  /** Only the values can be changed. */
  readonlyKey?: boolean;
  disabled?: boolean;
  /** More commands beside the one that adds a row. */
  commands?: ReactNode;
}

/** Rows of a key and a value, both of which may refer to earlier steps. */
export function PairRows({ pairs, onChange, wrong = [], readonlyKey, disabled, commands }: PairRowsProps) {
  const { t } = useTranslation('pages/flowForm');
  // Holds the props of the last committed render for the callback below. Without it, that callback
  // would go on using the pairs of the first render and undo later edits.
  const latest = useRef({ pairs, onChange });
  // Has no dependency list on purpose: it has to run after every render to keep the ref current.
  useEffect(() => {
    latest.current = { pairs, onChange };
  });
  // A pair replaces the one at its place, and undefined removes it: with [a, b, c], change(1,
  // undefined) gives [a, c]. Both ways copy the list, so the pairs in the props stay untouched.
  const change = useCallback((place: number, pair: Pair | undefined) => {
    const { pairs: known, onChange: tell } = latest.current;
    tell(pair ? known.with(place, pair) : known.filter((_, index) => index !== place));
  }, []);
  return (
    <div className="yqt-flow-pairs">
      {pairs.map((pair, place) => (
        <PairRow
          key={place}
          {...{ place, readonlyKey, disabled }}
          name={pair.key}
          value={pair.value}
          status={!wrong[place]}
          onChange={change}
        />
      ))}
      {!readonlyKey && (
        <div className="yqt-flow-commands">
          <Button
            type="dashed"
            size="small"
            icon={<PlusOutlined />}
            disabled={disabled}
            onClick={() => onChange([...pairs, { key: '', value: '' }])}
          >
            {t('addPair')}
          </Button>
          {commands}
        </div>
      )}
    </div>
  );
}

/**
 * Pairs arrive split into texts, because an object built anew on each render would defeat the
 * memo.
 */
interface PairRowProps {
  place: number;
  name: string;
  value: string;
  /** False marks the key. */
  status: boolean;
  readonlyKey?: boolean;
  disabled?: boolean;
  onChange(place: number, pair: Pair | undefined): void;
}

/**
 * Rows are keyed by place, so after a removal the following rows take over the next pair's props.
 * A row must therefore not keep state of its own that belongs to a pair.
 */
const PairRow = memo(function PairRow(props: PairRowProps) {
  const { place, name, value, status, readonlyKey, disabled, onChange } = props;
  const { t } = useTranslation('pages/flowForm');
  // Places count from 0, the spoken labels from 1.
  const number = place + 1;
  // The key is plain text here, and the wrong mark isn't shown. PairRows also leaves out the add
  // button and the extra commands in this mode, so the set of keys stays fixed.
  if (readonlyKey) {
    return (
      <div>
        <div className="yqt-flow-field-label">{name}</div>
        <ReferenceText
          value={value}
          label={name}
          disabled={disabled}
          onChange={(next) => onChange(place, { key: name, value: next })}
        />
      </div>
    );
  }
  return (
    <div className="yqt-flow-pair">
      <ReferenceText
        value={name}
        label={t('keyOf', { number })}
        placeholder={t('key')}
        isWrong={!status}
        disabled={disabled}
        onChange={(key) => onChange(place, { key, value })}
      />
      <ReferenceText
        value={value}
        label={t('valueOf', { number })}
        placeholder={t('value')}
        disabled={disabled}
        onChange={(next) => onChange(place, { key: name, value: next })}
      />
      <Button
        type="text"
        icon={<DeleteOutlined />}
        aria-label={t('removePair', { number })}
        disabled={disabled}
        onClick={() => onChange(place, undefined)}
      />
    </div>
  );
});
