import type { CellArea, DataGroup, GroupRange } from '../../../contracts/sheet';
import { parseCell } from '../../../kernel/cells/addresses';
import { displayText } from '../../../widgets/base/texts';

const NAME = '分组';

/** Goes on after the highest number in use. */
export function nextGroupName(groups: readonly DataGroup[], word = NAME): string {
  const numbers = groups.map(({ name }) => Number(/(\d+)$/.exec(name)?.[1] ?? 0));
  return `${word}${Math.max(0, ...numbers) + 1}`;
}

/** What the page calls a group. Those that are only numbered follow its language, whichever they were numbered in. */
export const groupTitle = (name: string): string =>
  name ? name.replace(/^(分组|Group)(?=\d+$)/, () => displayText(NAME)) : displayText('未命名分组');

type CheckedRange = ({ valid: true } & CellArea) | { valid: false; message: string };

const CELL = /^[a-z]+0*[1-9]\d*$/i;

/** A range as the author writes it: "A1-C3". */
export function validateCellRange(text: unknown): CheckedRange {
  const refuse = (message: string) => ({ valid: false, message }) as const;
  if (typeof text !== 'string' || text === '') return refuse('请输入有效的单元格范围');
  const parts = text.split('-').map((part) => part.trim());
  if (parts.length === 1) return refuse('单元格范围必须包含连字符(-)');
  const [first = '', last = ''] = parts;
  if (parts.length > 2) return refuse('单元格范围格式不正确，应为起始单元格-结束单元格');
  const [from, to] = [first, last].map((part) => (CELL.test(part) ? parseCell(part) : undefined));
  if (!from) return refuse(`起始单元格 "${first}" 格式不正确`);
  if (!to) return refuse(`结束单元格 "${last}" 格式不正确`);
  if (from.row > to.row) return refuse(`起始行 ${from.row} 不能大于结束行 ${to.row}`);
  if (from.col > to.col) return refuse(`起始列 ${from.col} 不能大于结束列 ${to.col}`);
  return { valid: true, sri: from.row, sci: from.col, eri: to.row, eci: to.col };
}

export interface AreaNode {
  area: GroupRange;
  depth: number;
}

/** Areas with those within them, a parent before its children. */
export const areaNodes = (areas: readonly GroupRange[], depth = 0): AreaNode[] =>
  areas.flatMap((area) => [{ area, depth }, ...areaNodes(area.children ?? [], depth + 1)]);

/** The areas without one of them, which takes those within it along. */
export const withoutArea = (areas: readonly GroupRange[], gone: GroupRange): GroupRange[] =>
  areas
    .filter((area) => area !== gone)
    .map((area) => (area.children?.length ? { ...area, children: withoutArea(area.children, gone) } : area));
