import type { TemplateStyle } from '../../../contracts/reportTemplate';
import type { BorderSide, CellStyle } from '../../../contracts/sheet';
import { deepCopy, isRecord, type PlainRecord } from '../../../kernel/records';

/** Templates keep styles in groups (`font`, `fill`, `alignment`), the grid keeps them flat. */

export const BORDER_SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** Names that template styles may also have beside their groups: where each belongs. */
const ALIASES = {
  color: ['font', 'color'],
  bg: ['fill', 'color'],
  bold: ['font', 'bold'],
  italic: ['font', 'italic'],
  underline: ['font', 'underline'],
  align: ['alignment', 'horizontal'],
  valign: ['alignment', 'vertical'],
  fontSize: ['font', 'size'],
  fontFamily: ['font', 'family'],
} as const;

/** Moves the aliases of a template style into its groups. What a group says itself wins. */
export function expandFlatStyleAliases(style: TemplateStyle): TemplateStyle {
  const given = Object.entries(ALIASES).filter(([alias]) => (style as PlainRecord)[alias] !== undefined);
  if (given.length === 0) return style;
  const expanded: PlainRecord = { ...style };
  for (const [alias, [group, key]] of given) {
    const members: PlainRecord = isRecord(expanded[group]) ? { ...expanded[group] } : {};
    members[key] ??= expanded[alias];
    expanded[group] = members;
  }
  for (const alias of Object.keys(ALIASES)) delete expanded[alias];
  return expanded;
}

/** A template style without anything that is no style. */
export function parseStyle(style: TemplateStyle): TemplateStyle {
  const { font, fill, alignment, border, format } = expandFlatStyleAliases(style);
  return present({
    font: font && { ...font },
    fill: fill && { ...fill },
    alignment: alignment && { ...alignment },
    border: deepCopy(border),
    format: deepCopy(format),
  });
}

type LineStyle = BorderSide[0];
const LINE_STYLES = new Set(['none', 'thin', 'medium', 'thick', 'dashed', 'dotted', 'double']);
/** A colour with arguments is one word, also when blanks stand between them. */
const WORDS = /[^\s(]+(?:\([^)]*\))?/g;

/** Reads "2px dashed #ccc". Later words win, so the dashes stay although the width alone would mean a solid line. */
export function readBorderText(text: string, defaultColor: string): BorderSide {
  let style: LineStyle = 'thin';
  let color = defaultColor;
  for (const word of text.match(WORDS) ?? []) {
    const name = word.toLowerCase();
    if (name === 'solid') style = 'thin';
    else if (LINE_STYLES.has(name)) style = name as LineStyle;
    else if (/^\d/.test(word)) {
      const width = Number.parseInt(word, 10);
      style = width <= 1 ? 'thin' : width === 2 ? 'medium' : 'thick';
    } else if (/^(#|@|rgb)/.test(word) || /^[a-z]+$/i.test(word)) color = word;
  }
  return [style, color];
}

/** One side of a template style's border; nothing for what is none. */
export function parseBorderEdge(edge: unknown): { style: string; color: string } | undefined {
  if (isRecord(edge)) {
    return { style: (edge.style as string) || 'thin', color: (edge.color as string) || '#000' };
  }
  if (typeof edge !== 'string') return undefined;
  if (edge.trim() === '') return { style: 'none', color: '#000' };
  const [style, color] = readBorderText(edge, '#000');
  return { style, color };
}

/** The two forms have two names for the same place. */
export const verticalAlign = (name: unknown): CellStyle['valign'] =>
  (name === 'center' ? 'middle' : (name ?? undefined)) as CellStyle['valign'];

export function styleToInternal(style: TemplateStyle | null | undefined): CellStyle {
  const { format, ...groups } = expandFlatStyleAliases(style ?? {});
  const { font = {}, fill = {}, alignment = {}, border = {} } = present(groups);
  const sides = BORDER_SIDES.flatMap((side) => {
    const edge = parseBorderEdge(border[side]);
    return edge ? [[side, [edge.style, edge.color]]] : [];
  });
  return present({
    font: filled({ name: font.family, size: font.size, bold: font.bold, italic: font.italic }),
    underline: font.underline,
    strike: font.strikethrough,
    color: font.color,
    bgcolor: fill.color,
    align: alignment.horizontal as CellStyle['align'],
    valign: verticalAlign(alignment.vertical),
    textwrap: alignment.wrap,
    indent: alignment.indent,
    border: sides.length > 0 ? Object.fromEntries(sides) : undefined,
    format,
  });
}

/** Older flat styles keep three of these within their font. */
type FlatFont = NonNullable<CellStyle['font']> & { underline?: boolean; strikethrough?: boolean; color?: string };

export function styleToV2(style: CellStyle | null | undefined): TemplateStyle {
  const flat = style ?? {};
  const font: FlatFont = flat.font ?? {};
  const sides = BORDER_SIDES.flatMap((side) => {
    const edge = flat.border?.[side];
    return edge ? [[side, { style: edge[0], color: edge[1] }]] : [];
  });
  return present({
    font: filled({
      family: font.name,
      size: font.size,
      bold: font.bold,
      italic: font.italic,
      underline: font.underline ?? flat.underline,
      strikethrough: font.strikethrough ?? flat.strike,
      color: font.color ?? flat.color,
    }),
    fill: filled({ color: flat.bgcolor }),
    alignment: filled({
      horizontal: flat.align,
      vertical: verticalAlign(flat.valign),
      wrap: flat.textwrap,
      indent: flat.indent,
    }),
    border: sides.length > 0 ? Object.fromEntries(sides) : undefined,
    format: flat.format,
  });
}

/** The record without the keys that have no value. It is a new one: records from which keys were deleted are slow to copy. */
export function present<Value extends object>(record: Value): Value {
  const kept: Record<string, unknown> = {};
  // A template has tens of thousands of cells: pairs of keys and values would take twice as long.
  for (const key of Object.keys(record)) {
    const value = (record as Record<string, unknown>)[key];
    if (value !== undefined && value !== null && key !== '__proto__') kept[key] = value;
  }
  return kept as Value;
}

/** The same, or nothing when no key is left. */
export function filled<Value extends object>(record: Value): Value | undefined {
  const kept = present(record);
  return Object.keys(kept).length > 0 ? kept : undefined;
}
