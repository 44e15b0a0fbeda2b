/*
 * Supplies the settings rows for lines repeated at the head and foot of each page, with a control
 * of two number fields for the first and last row. The control passes on what is typed, even half
 * filled or in the wrong order; soundRows turns such a range into a usable one.
 */
import type { RepeatRows } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { displayLanguage, displayText } from '../../../widgets/base/texts';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import type { Control, Row } from '../contracts';

/** Rows that stand on every page, numbered as the sheet numbers them. */
export interface RepeatedLines {
  repeatRowHead?: Partial<RepeatRows>;
  repeatRowFoot?: Partial<RepeatRows>;
}

/** At least one row: a last one before the first is raised to it. */
export function soundRows({ start, end }: Partial<RepeatRows>): { start: number; end: number } {
  // A missing start takes the end, so { end: 4 } gives 4 to 4. { start: 3, end: 2 } gives 3 to 3,
  // and an empty range gives 1 to 1.
  const first = Math.max(1, Math.trunc(Number(start ?? end)) || 1);
  return { start: first, end: Math.max(first, Math.trunc(Number(end)) || first) };
}

const range: Control = {
  kind: 'own',
  create(stored, change) {
    let rows = (stored ?? {}) as Partial<RepeatRows>;
    const el = h('div', 'lm-report-lines').el;
    const number = (key: 'start' | 'end', label: string) => {
      el.append(displayText(label));
      return new LmInputNumber(el, {
        label: displayText(label),
        min: 1,
        precision: 0,
        value: rows[key],
        onChange: (value) => {
          // A new object each time, so the stored range is not altered. A cleared field becomes
          // undefined.
          rows = { ...rows, [key]: value ?? undefined };
          change(rows);
        },
      });
    };
    const fields = [number('start', '从第'), number('end', '行至第')];
    if (displayLanguage() === 'zh') el.append('行');
    const destroy = () => {
      for (const field of fields) field.destroy();
    };
    return { el, destroy };
  },
};

const first = { start: 1, end: 1 };

export const repeatRows: readonly Row<RepeatedLines>[] = [
  { key: 'repeatRowHead', label: '重复标题行', control: range, first },
  { key: 'repeatRowFoot', label: '重复结尾行', control: range, first },
];
