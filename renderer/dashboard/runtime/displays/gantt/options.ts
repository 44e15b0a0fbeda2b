/*
 * Turns the colours, fonts and sizes of a project plan into CSS variables. toThemeConfig brings
 * the theme into the same shape as the author's settings, so that resolveGanttChartConfig can lay
 * one over the other on top of the fixed defaults. The merged settings then go to tableVariables
 * for the table and to chartVariables for the bars. Colours stay in their saved form until those
 * two resolve them for the DOM.
 */
import { cssLength } from '../../../../charts/core/frame/cssValues';
import { resolveColorForDom } from '../../../../charts/core/theme/domStyles';
import { themeManager } from '../../../../charts/core/theme/ThemeManager';
import type { ThemeTokens } from '../../../../charts/core/theme/tokens';
import { isBright, LmColor } from '../../../../kernel/colour/LmColor';
import { isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../../kernel/records';
import type { StyleRecord } from '../../../../widgets/base/styles';

/** The look of a project plan: from the theme and from its author, in that order, as CSS variables. */

interface Part extends PlainRecord {
  head?: PlainRecord;
  cell?: PlainRecord;
  font?: PlainRecord;
  borderColor?: unknown;
}

export interface GanttSettings {
  table: Part & { width?: unknown; highlightColor?: unknown };
  gantt: Part & { model?: unknown; progress?: PlainRecord };
}

/**
 * The lowest layer. The theme sets neither of these two, so they hold until the author's settings
 * replace them.
 */
const STRUCTURE: GanttSettings = { table: { width: 300 }, gantt: { model: 'Day' } };

/** What the theme of the dashboard says of tables and bars. */
export function toThemeConfig(table: PlainRecord, tokens: ThemeTokens): GanttSettings {
  // Without stripe colours, both stripes take the body's colour. The chart's variables are made
  // from the odd and even colours alone, so a theme that names just a body colour reaches the
  // chart through this fallback.
  const { headerBackground, bodyBackground, oddRowBackground, evenRowBackground, borderColor } = table;
  const common = {
    head: { color: headerBackground },
    cell: {
      color: bodyBackground,
      oddColor: oddRowBackground ?? bodyBackground,
      evenColor: evenRowBackground ?? bodyBackground,
    },
    borderColor,
    // Its colour is that of all texts, as long as they have none of their own.
    font: recordOf(table.font),
  };
  const { ganttProgressColor: color, ganttProgressBg: bgColor, tableSelectedRowBg: highlightColor } = tokens;
  return {
    table: { ...common, highlightColor },
    gantt: { ...common, progress: { color, bgColor } },
  };
}

/** Leaves out the colours that an author has left to the theme. */
const withoutAutomatic = (settings: PlainRecord): PlainRecord =>
  Object.fromEntries(
    Object.entries(settings)
      .filter(([, value]) => !(isRecord(value) && value.mode === 'auto'))
      .map(([key, value]) => [key, isRecord(value) ? withoutAutomatic(value) : value]),
  );

export function resolveGanttChartConfig(theme: Partial<GanttSettings>, chartConfig: PlainRecord): GanttSettings {
  // A colour { mode: 'auto' } is removed at any depth of nested records, so { cell: { color: {
  // mode: 'auto' } } } becomes { cell: {} } and has nothing left to lay over the theme's colour.
  const own = withoutAutomatic(chartConfig) as Partial<GanttSettings>;
  // Later layers win: defaults, theme, author. Just the two parts are taken from the author's
  // record, so its other settings stay out of the result.
  const settings = [theme, { table: own.table, gantt: own.gantt }].reduce<GanttSettings>(mergeRecords, STRUCTURE);
  // Read from the author's settings, not from the merged ones: those also hold the theme's body
  // colour, which would wipe out the theme's own stripes.
  const colour = own.table?.cell?.color;
  // One colour of the author's own stands in place of all stripes.
  if (colour) settings.table.cell = { ...settings.table.cell, oddColor: colour, evenColor: colour };
  return settings;
}

/** Both forms in which fonts are saved. */
function fontVariables(name: string, font: PlainRecord = {}): StyleRecord {
  // The long names win, and the short ones step in where a long one is undefined: { family:
  // 'Arial', size: 12 } gives the same variables as { fontFamily: 'Arial', fontSize: 12 }. A long
  // name saved as null doesn't fall back.
  const { fontFamily = font.family, fontSize = font.size, fontWeight = font.weight, fontStyle, italic } = font;
  // A saved fontStyle decides alone, so 'normal' beats italic: true. The flag counts only without
  // one, and only as a real true.
  const isItalic = fontStyle ? fontStyle === 'italic' : italic === true;
  const text = (value: unknown) => (value === undefined || value === null ? '' : String(value));
  return {
    [`--${name}-font-family`]: text(fontFamily),
    [`--${name}-font-size`]: cssLength(fontSize),
    [`--${name}-font-weight`]: text(fontWeight),
    [`--${name}-font-style`]: isItalic ? 'italic' : 'normal',
  };
}

/** What can be read on a colour. */
const contrastTo = (colour: string): string => (isBright(new LmColor(colour)) ? '#000000' : '#ffffff');

/**
 * A text's own colour comes first, then the font colour of its whole part; an empty result from
 * the first moves on to the second.
 */
const textColourOf = (part: Part, own: unknown): string =>
  resolveColorForDom(own) || resolveColorForDom(part.font?.color);

/** In pixels. */
export const tableWidthOf = ({ table }: GanttSettings): number =>
  Number.parseFloat(String(table.width)) || Number(STRUCTURE.table.width);

export function tableVariables(settings: GanttSettings): StyleRecord {
  const { table } = settings;
  const { head = {}, cell = {}, borderColor, highlightColor, font } = table;
  return {
    '--table-width': `${tableWidthOf(settings)}px`,
    '--table-head-color': resolveColorForDom(head.color),
    '--table--head-fontColor': textColourOf(table, head.fontColor),
    '--table--cell-fontColor': textColourOf(table, cell.fontColor),
    '--table-cell-color': resolveColorForDom(cell.color),
    '--table-cell-odd-color': resolveColorForDom(cell.oddColor),
    '--table-cell-even-color': resolveColorForDom(cell.evenColor),
    '--table-border-color': resolveColorForDom(borderColor),
    '--tr-hover': resolveColorForDom(highlightColor),
    ...fontVariables('table', font),
    '--table-text-decoration': String(font?.textDecoration ?? (font?.underline ? 'underline' : 'none')),
  };
}

/**
 * Labels on the finished part of a bar differ from the others: without a colour of their own they
 * skip the part's font colour and become black or white, whichever can be read on the progress
 * colour. If that colour is empty too, the theme's token is used to choose.
 */
export function chartVariables({ gantt }: GanttSettings): StyleRecord {
  const { head = {}, cell = {}, borderColor, progress = {}, font } = gantt;
  const done = resolveColorForDom(progress.color);
  return {
    '--head-color': resolveColorForDom(head.color),
    '--head-fontColor': textColourOf(gantt, head.fontColor),
    '--cell-color': resolveColorForDom(cell.oddColor),
    '--cell-even-color': resolveColorForDom(cell.evenColor),
    '--cell-border-color': resolveColorForDom(borderColor),
    '--bar-color': done,
    '--bar-bg-color': resolveColorForDom(progress.bgColor),
    '--bar-label-color': textColourOf(gantt, progress.fontColor),
    '--bar-label-done-color':
      resolveColorForDom(progress.fontColor) || contrastTo(done || themeManager.tokens.ganttProgressColor),
    '--bar-label-big-color': textColourOf(gantt, progress.bigColor),
    ...fontVariables('gantt', font),
  };
}
