/** The object types of a business application, and what each is asked for. */
import type { Json } from '../../../../contracts/widget';
import { isRecord } from '../../../../kernel/records';

interface PmqType {
  /** Keys and names of the parameters that a type takes. */
  params?: Record<string, string>;
  /** Keys and names of the dates by which a type's records are chosen. */
  basis?: Record<string, string>;
}

export const PMQ_TYPES: Record<string, PmqType> = {
  凭证: {
    params: {
      起始会计年度: '起始会计年度',
      截至会计年度: '截至会计年度',
      起始会计期间: '起始会计期间',
      截至会计期间: '截至会计期间',
      books: '账簿',
    },
  },
  销售订单: { basis: { date: '日期', approve_date: '审核日期' } },
  采购订单: { basis: { date: '日期' } },
};

/** How far back records are read by their basis. */
export const RANGES = ['today', 'month', 'year', 'all'] as const;

export interface PmqParam {
  name: string;
  /** 1 a year or a period, 2 account books, 3 any other value. */
  type: 1 | 2 | 3;
  value: string | string[];
}

const BOOKS = 'books';

export const paramType = (name: string): PmqParam['type'] => {
  if (name === BOOKS) return 2;
  return /^(起始|截至)会计(年度|期间)$/.test(name) ? 1 : 3;
};

export function readParams(stored: unknown): PmqParam[] {
  if (!Array.isArray(stored)) return [];
  return stored.filter(isRecord).map(({ name, value }) => {
    const type = paramType(String(name ?? ''));
    const text = typeof value === 'string' ? value : String(value ?? '');
    const books = Array.isArray(value) ? value.map(String) : text.split(',').filter(Boolean);
    return { name: String(name ?? ''), type, value: type === 2 ? books : text };
  });
}

export const writeParams = (rows: readonly PmqParam[]): Json[] =>
  rows.map(({ name, value }) => ({ name, value: Array.isArray(value) ? value.join() : value }));
