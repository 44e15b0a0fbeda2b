import type { CellNumberFormat } from '../../contracts/sheet';

const ofNumbers = ['quantile', 'multiplying', 'decimal', 'minus'] as const;

/** The steps of a number format that mean nothing for values of a type. The first entry of a type counts. */
export const formatFilter: readonly { type: string; rule: readonly (keyof CellNumberFormat)[] }[] = [
  { type: 'text', rule: [...ofNumbers, 'date'] },
  { type: 'string', rule: [...ofNumbers, 'date'] },
  { type: 'number', rule: ['date'] },
  { type: 'date', rule: ofNumbers },
];
