import { Button, Drawer, Input } from 'antd';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useSheetProps } from './popups';
import { usePhoneText } from './usePhoneText';

export interface PickerOption {
  label: ReactNode;
  value: unknown;
  disabled?: boolean;
}

interface BottomPickerProps {
  open: boolean;
  title?: ReactNode;
  /** The columns, from what is chosen in those before them. */
  columns(chosen: readonly unknown[]): readonly (readonly PickerOption[])[];
  /** One value for each column; where there is none the first option is offered. */
  value?: readonly unknown[];
  onConfirm(chosen: unknown[]): void;
  onClose(): void;
}

/** Columns that snap, in a drawer from below: choices, levels of a tree, the parts of a date. */
export function BottomPicker({ open, onClose, ...picker }: BottomPickerProps) {
  const sheet = useSheetProps();
  return (
    <Drawer {...sheet} open={open} onClose={onClose} destroyOnHidden className="fm-sheet" title={null}>
      {open && <Columns {...picker} onClose={onClose} />}
    </Drawer>
  );
}

/** Above so many options one can search among them; as many are shown at once. */
const MANY = 20;
const MOST_SHOWN = 200;

function Columns({ title, columns, value = [], onConfirm, onClose }: Omit<BottomPickerProps, 'open'>) {
  const { t } = usePhoneText();
  const [picked, setPicked] = useState<readonly unknown[]>(value);
  const [words, setWords] = useState('');
  const [chosen, lists] = useMemo(() => settle(columns, picked), [columns, picked]);
  const [first = []] = lists;
  const canSearch = lists.length === 1 && first.length > MANY;
  const wanted = words.trim().toLowerCase();
  const found = canSearch ? first.filter(({ label }) => String(label).toLowerCase().includes(wanted)) : first;
  const current = found.some((option) => option.value === chosen[0]) ? chosen : [found[0]?.value];
  const result = canSearch ? current : chosen;
  return (
    <>
      <header className="fm-sheet-header">
        <Button type="text" onClick={onClose}>
          {t('cancel')}
        </Button>
        <span>{title}</span>
        <Button
          type="link"
          disabled={result[0] === undefined}
          onClick={() => {
            onConfirm([...result]);
            onClose();
          }}
        >
          {t('confirm')}
        </Button>
      </header>
      {canSearch && (
        <Input.Search
          allowClear
          className="fm-sheet-search"
          placeholder={t('search')}
          value={words}
          onChange={({ target }) => setWords(target.value)}
        />
      )}
      <div className="fm-columns">
        {(canSearch ? [around(found, result[0])] : lists).map((options, place) => (
          <Column
            key={place}
            label={`${place + 1} / ${lists.length}`}
            options={options}
            value={result[place]}
            onChange={(next) => setPicked([...chosen.slice(0, place), next, ...chosen.slice(place + 1)])}
          />
        ))}
      </div>
    </>
  );
}

/** Each column keeps its choice as long as it offers it; the 31st becomes the last day of a shorter month. */
function settle(columns: BottomPickerProps['columns'], picked: readonly unknown[]) {
  const chosen: unknown[] = [];
  let lists = columns(chosen);
  for (let place = 0; place < lists.length; place += 1) {
    const options = lists[place] ?? [];
    const wanted = picked[place];
    const isLess = ({ value }: PickerOption) =>
      typeof value === 'number' && typeof wanted === 'number' && value < wanted;
    const kept =
      options.find((option) => option.value === wanted) ??
      options.findLast(isLess) ??
      options.find(({ disabled }) => !disabled);
    chosen.push(kept?.value);
    lists = columns(chosen);
  }
  return [chosen, lists] as const;
}

/** Of very many options those near the chosen one; the search finds all others. */
function around(options: readonly PickerOption[], value: unknown): readonly PickerOption[] {
  if (options.length <= MOST_SHOWN) return options;
  const place = Math.max(0, options.findIndex((option) => option.value === value) - MOST_SHOWN / 2);
  return options.slice(place, place + MOST_SHOWN);
}

interface ColumnProps {
  label: string;
  options: readonly PickerOption[];
  value: unknown;
  onChange(value: unknown): void;
}

const ROW = 40;

function Column({ label, options, value, onChange }: ColumnProps) {
  const box = useRef<HTMLDivElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const index = options.findIndex((option) => option.value === value);
  useLayoutEffect(() => {
    const turn = () => {
      if (box.current && index >= 0) box.current.scrollTop = index * ROW;
    };
    turn();
    // A sheet that opens for the first time comes into the page only after this.
    const frame = box.current?.isConnected ? undefined : requestAnimationFrame(turn);
    return () => {
      if (frame !== undefined) cancelAnimationFrame(frame);
    };
  }, [index, options]);
  const choose = (place: number) => {
    const option = options[Math.min(Math.max(place, 0), options.length - 1)];
    if (option && !option.disabled) onChange(option.value);
    else if (box.current) box.current.scrollTo({ top: index * ROW, behavior: 'smooth' });
  };
  /** The column rests: what stands in its middle is chosen. */
  const rested = () => {
    const place = Math.round((box.current?.scrollTop ?? 0) / ROW);
    if (place !== index) choose(place);
  };
  // Another column may have changed the choice since the last scroll.
  const latest = useRef(rested);
  useLayoutEffect(() => {
    latest.current = rested;
  });
  const scrolled = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => latest.current(), 120);
  };
  const pressed = (event: KeyboardEvent) => {
    const step = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 }[event.key];
    if (!step) return;
    event.preventDefault();
    choose(index + step);
  };
  return (
    <div
      ref={box}
      className="fm-column"
      role="listbox"
      tabIndex={0}
      aria-label={label}
      onScroll={scrolled}
      onKeyDown={pressed}
    >
      {options.map((option, place) => (
        // biome-ignore lint/a11y/useFocusableInteractive: the column has the focus
        // biome-ignore lint/a11y/useKeyWithClickEvents: and its keys
        <div
          key={place}
          role="option"
          aria-selected={place === index}
          aria-disabled={option.disabled || undefined}
          onClick={() => choose(place)}
        >
          {option.label}
        </div>
      ))}
    </div>
  );
}
