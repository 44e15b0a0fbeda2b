import type { TemplateStyle } from '../../../contracts/reportTemplate';
import type { BorderSide, CellStyle } from '../../../contracts/sheet';
import type { Hsb } from '../../../kernel/colour/convert';
import { LmColor } from '../../../kernel/colour/LmColor';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { BORDER_SIDES, expandFlatStyleAliases, filled, present, readBorderText, verticalAlign } from '../read/styles';

/** A style as templates, workbook files or older records have it, in the form that the grid draws. */
export function normalizeStyleForSheetCore<Style>(
  style: Style,
  { valign }: { valign?: CellStyle['valign'] } = {},
): Style extends object ? CellStyle : Style {
  type Result = Style extends object ? CellStyle : Style;
  if (!isRecord(style)) return style as Result;
  const flat = expandFlatStyleAliases(style as TemplateStyle) as PlainRecord;
  const [font, fill, alignment] = [flat.font, flat.fill, flat.alignment].map(recordOf);
  return present({
    bgcolor: normalizeColor(flat.bgcolor) ?? normalizeColor(fill!.color),
    color: normalizeColor(flat.color) ?? normalizeColor(font!.color),
    align: flat.align ?? alignment!.horizontal,
    valign: verticalAlign(flat.valign ?? alignment!.vertical) ?? valign,
    textwrap: flat.textwrap ?? asFlag(alignment!.wrapText ?? alignment!.wrap),
    strike: flat.strike ?? asFlag(font!.strike ?? font!.strikethrough),
    underline: flat.underline ?? asFlag(font!.underline),
    indent: flat.indent ?? alignment!.indent,
    format: flat.format ?? flat.numberFormat,
    font: filled({
      name: font!.name ?? font!.family,
      size: font!.size,
      bold: asFlag(font!.bold),
      italic: asFlag(font!.italic),
    }),
    border: normalizeBorder(flat.border ?? flat.borders),
  }) as Result;
}

const asFlag = (value: unknown) => (value === undefined || value === null ? undefined : Boolean(value));

/** Texts are colours already. Workbook files name theirs by alpha and digits, the colour picker by hue. */
function normalizeColor(color: unknown): string | undefined {
  if (typeof color === 'string') return color.trim() || undefined;
  if (!isRecord(color)) return undefined;
  if (typeof color.argb === 'string') return `#${color.argb.length > 6 ? color.argb.slice(2) : color.argb}`;
  return typeof color.h === 'number' ? new LmColor(color as unknown as Hsb).toCssString() : undefined;
}

function normalizeBorder(border: unknown): CellStyle['border'] {
  if (!isRecord(border)) return undefined;
  return filled(Object.fromEntries(BORDER_SIDES.map((side) => [side, normalizeBorderEdgeForSheetCore(border[side])])));
}

export function normalizeBorderEdgeForSheetCore(edge: unknown): BorderSide | undefined {
  if (Array.isArray(edge)) return edge as BorderSide;
  if (isRecord(edge)) return [(edge.style as BorderSide[0]) || 'thin', normalizeColor(edge.color) ?? '#000000'];
  return typeof edge === 'string' && edge.trim() ? readBorderText(edge, '#000000') : undefined;
}

/** Lays a style over another. What has members of its own, such as the font, is joined with that of the base. */
function mergeStyleObjects(base: CellStyle, override: CellStyle): CellStyle {
  const merged: PlainRecord = { ...base };
  for (const [key, value] of Object.entries(override)) {
    merged[key] = isRecord(value) && isRecord(merged[key]) ? { ...merged[key], ...value } : value;
  }
  return merged;
}

/** The styles of a sheet. Cells name theirs by its place, so that none is ever changed. */
export class SheetStyles {
  readonly list: CellStyle[];
  readonly #derived = new Map<CellStyle, Map<number | undefined, number>>();

  constructor(styles: readonly TemplateStyle[]) {
    this.list = styles.map((style) => normalizeStyleForSheetCore(style));
  }

  /** A style with another one laid over it: one for each pair, however many cells ask. */
  derive(index: number | undefined, override: CellStyle): number {
    let byBase = this.#derived.get(override);
    if (!byBase) {
      byBase = new Map();
      this.#derived.set(override, byBase);
    }
    let derived = byBase.get(index);
    if (derived === undefined) {
      const base = (index === undefined ? undefined : this.list[index]) ?? {};
      derived = this.list.push(normalizeStyleForSheetCore(mergeStyleObjects(base, override))) - 1;
      byBase.set(index, derived);
    }
    return derived;
  }
}
