/*
 * Reads finished tool calls and derives what the report designer should show or change. Previews
 * come from artifacts first, then from sub-tools, then from the output of known report tools.
 * Layout and property patches both pass through `readChange`, which refuses failed or incomplete
 * calls, and prefer what the output reports over what the input asked for. Inputs and outputs may
 * be objects or JSON text, so `parseFields` evens them out before a field is read. Nothing is kept
 * between calls; `setPatchPath` alone writes into an object it is given.
 */
import { isFinishedTool } from './toolRecords';
import type { ToolArtifact, ToolRecord } from './types';

type Fields = Record<string, unknown>;

export interface ReportPreview {
  config: unknown;
  /** The record that the configuration came with. */
  meta: Fields;
}

export interface LayoutPatch {
  chartId: string;
  changes: Partial<Record<'x' | 'y' | 'width' | 'height', number>>;
}

export interface ChartPropertyPatch {
  /**
   * Holds the ids the call addressed, so it can be longer than `charts`: an id without a usable
   * value has no record there.
   */
  chartIds: string[];
  propertyPath: string;
  /** One partial widget record for each chart, holding only the changed property. */
  charts: Fields[];
}

/**
 * Needed only for reading a configuration out of plain output; a preview artifact counts whatever
 * the tool is called.
 */
const REPORT_TOOLS = new Set([
  'instantiate_dashboard_template',
  'generate_dashboard_pro',
  'generate_spreadsheet_pro',
  'import_fixed_excel_template',
  'update_cell_property',
  'update_row',
  'apply_cell_style',
  'update_cell_merges',
  'update_spreadsheet_style',
  'update_group',
  'update_binding',
  'add_sheet',
  'remove_sheet',
  'html_page_generator',
]);
/**
 * Compared with a lower-cased id, so entries here must be lower case.
 */
const WHOLE_DASHBOARD = ['all', '*', 'dashboard'];
const UNSAFE_KEYS = ['__proto__', 'constructor', 'prototype'];

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
/**
 * Own members only: an id such as "toString" must not find something inherited. A member that
 * holds null still counts as present.
 */
const hasOwnValue = (value: unknown, name: string): value is Fields => isObject(value) && Object.hasOwn(value, name);

/**
 * Falsy input, 0 and false included, and broken text give null; a value that is no text comes back
 * as the same reference.
 */
export function parseJsonValue(value: unknown): unknown {
  if (!value) return null;
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return null;
  }
}

function parseFields(value: unknown): Fields {
  const parsed = parseJsonValue(value);
  return isObject(parsed) ? parsed : {};
}

const isHtmlBiConfig = (value: unknown): value is Fields =>
  ['html_template', 'chart_configs', 'data_bindings'].some((name) => hasOwnValue(value, name));

/** An HTML BI configuration, wherever a tool's output holds it. */
export function pickHtmlBiConfig(value: unknown): Fields | null {
  const parsed = parseJsonValue(value);
  if (!isObject(parsed)) return null;
  // The order decides when several places fit: the output itself goes before its members. Members
  // are not parsed, so one held as JSON text does not match.
  return [parsed, parsed.data, parsed.setting, parsed.designer_config].find(isHtmlBiConfig) ?? null;
}

/**
 * The default covers undefined but not null, so a caller that may hold null must replace it first.
 * `toReversed` leaves the record's own list in order.
 */
function findLast<Found>(tools: readonly ToolRecord[] = [], find: (tool: ToolRecord) => Found | null): Found | null {
  for (const tool of tools.toReversed()) {
    const found = tool && find(tool);
    if (found) return found;
  }
  return null;
}

const previewArtifacts = (tool: ToolRecord): ToolArtifact[] =>
  (Array.isArray(tool.artifacts) ? tool.artifacts : []).filter((entry) => entry?.type === 'report_config_preview');

/** The configuration that a tool built or changed, for the designer to show at once. */
export function extractReportPreview(tool: ToolRecord): ReportPreview | null {
  const artifact = previewArtifacts(tool).findLast((entry) => entry.designer_config || entry.config);
  if (artifact) return { config: artifact.designer_config || artifact.config, meta: artifact };
  // A sub-tool's preview goes before this tool's own output, since outputs are read only once no
  // artifact or nested report tool gave one.
  const inner = findLast(tool.sub_tools, extractReportPreview);
  if (inner) return inner;
  if (!REPORT_TOOLS.has(tool.direct_tool_name || tool.name)) return null;
  // The outer tool is known to build reports, so the outputs of its direct sub-tools are read here
  // whatever their names.
  return findLast(tool.sub_tools, previewOfOutput) ?? previewOfOutput(tool);
}

function previewOfOutput(tool: ToolRecord): ReportPreview | null {
  if (tool.result_missing) return null;
  const output = parseFields(tool.output);
  const { designer_config, config, dashboard_config, spreadsheet_config } = output;
  // An HTML BI configuration goes first, because such an output can carry a `designer_config`
  // beside it that would otherwise win.
  const found = pickHtmlBiConfig(output) || designer_config || config || dashboard_config || spreadsheet_config;
  return found ? { config: found, meta: output } : null;
}

/** What to do with a preview that is on show. */
export function extractReportPreviewCommand(tool: ToolRecord): ToolArtifact | null {
  const command = previewArtifacts(tool).findLast((entry) => entry.preview_action);
  return command ?? findLast(tool.sub_tools, extractReportPreviewCommand);
}

export function detectReportOperationResult(tools: readonly ToolRecord[] | null | undefined): Fields | null {
  return findLast(tools ?? [], (tool) => {
    if (tool.name !== 'apply_report_operations' || tool.status !== 'done' || tool.result_missing) return null;
    const output = parseFields(tool.output);
    // Success must be stated outright; otherwise the search goes on to the batch before it.
    return output.success === true ? output : null;
  });
}

/** Input and output of a finished tool that did what it was asked. */
function readChange(tool: ToolRecord, name: string): { input: Fields; output: Fields } | null {
  if (tool.name !== name || tool.status !== 'done' || !isFinishedTool(tool)) return null;
  const output = parseFields(tool.output);
  // Unlike a batch of operations, silence counts as success here: empty output parses to {} and
  // the input alone describes the change.
  return output.error || output.success === false ? null : { input: parseFields(tool.input), output };
}

const toId = (value: unknown) => String(value ?? '').trim();

function toFiniteNumber(value: unknown): number | null {
  // `Number` turns null and blank text into 0, which would move or shrink the chart instead of
  // leaving that side alone.
  if (value === null || value === undefined || String(value).trim() === '') return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

export function extractLayoutPatch(tool: ToolRecord): LayoutPatch | null {
  const change = readChange(tool, 'update_chart_layout');
  if (!change) return null;
  const { input, output } = change;
  const chartId = toId(output.chart_id) || toId(input.chart_id);
  const given = isObject(output.changes) ? output.changes : {};
  const changes: LayoutPatch['changes'] = {};
  for (const side of ['x', 'y', 'width', 'height'] as const) {
    // The fallback works side by side and only for null or undefined: an output x of 'abc' is
    // dropped, even if the input has a number.
    const number = toFiniteNumber(given[side] ?? input[side]);
    if (number !== null) changes[side] = number;
  }
  return chartId && Object.keys(changes).length ? { chartId, changes } : null;
}

export function extractChartPropertyPatch(tool: ToolRecord): ChartPropertyPatch | null {
  const change = readChange(tool, 'update_chart_property');
  if (!change) return null;
  const { input, output } = change;
  const chartIds = chartIdsOf(input, output);
  const propertyPath = normalizeChartPropertyPath(output.property) || normalizeChartPropertyPath(input.property_path);
  if (!propertyPath) return null;
  const own = isObject(output.new_values) ? output.new_values : {};
  // A `new_value` of null in the output still wins over the input, hence the check for presence
  // rather than `??`.
  const shared = hasOwnValue(output, 'new_value') ? output.new_value : input.value;
  const charts = chartIds.flatMap((id) => {
    const chart: Fields = { version: 2, id };
    const value = hasOwnValue(own, id) ? own[id] : shared;
    // Without a value the call has changed the other charts only.
    return value !== undefined && setPatchPath(chart, propertyPath, parsePatchValue(value)) ? [chart] : [];
  });
  return charts.length ? { chartIds, propertyPath, charts } : null;
}

function chartIdsOf(input: Fields, output: Fields): string[] {
  // A list with only blank ids counts as none, so the next source gets its turn.
  for (const list of [output.chart_ids, input.chart_ids]) {
    const ids = Array.isArray(list) ? list.map(toId).filter(Boolean) : [];
    if (ids.length) return ids;
  }
  const single = toId(output.chart_id) || toId(input.chart_id);
  return single && !WHOLE_DASHBOARD.includes(single.toLowerCase()) ? [single] : [];
}

/** Takes "option.title", "$.option.title", or the path's parts as a list; empty when it is no path. */
export function normalizeChartPropertyPath(property: unknown): string {
  if (Array.isArray(property)) return property.map(toId).filter(Boolean).join('.');
  return typeof property === 'string' ? property.trim().replace(/^\$\.?/, '') : '';
}

/** A text that holds JSON stands for the value in it. */
export function parsePatchValue(value: unknown): unknown {
  // Text "12" becomes the number 12 and "null" becomes null; text that is no JSON returns as it
  // came, outer spaces included.
  if (typeof value !== 'string' || !value.trim()) return value;
  try {
    return JSON.parse(value.trim());
  } catch {
    return value;
  }
}

/** "series[0].type" → "series", 0, "type" */
export function tokenizePropertyPath(path: string): (string | number)[] {
  // Only digits in brackets fill the group and become a number; "c[x]" gives "c" and "x", and
  // empty parts as in "b..c" vanish.
  return [...path.matchAll(/\[(\d+)\]|[^.[\]]+/g)].map(([key, index]) => (index === undefined ? key : Number(index)));
}

/** Writes a copy of `value` at the path; false when the target has another shape or the path leads out of it. */
export function setPatchPath(target: unknown, path: string, value: unknown): boolean {
  const tokens = tokenizePropertyPath(path);
  const last = tokens.pop();
  // Checked over the whole path before the first write, so a refused path leaves no half-built
  // containers behind.
  if (last === undefined || [...tokens, last].some((token) => UNSAFE_KEYS.includes(String(token)))) return false;
  let place = target;
  for (const [position, token] of tokens.entries()) {
    if (typeof token === 'number' && !Array.isArray(place)) return false;
    if (!isObject(place)) return false;
    if (!Object.hasOwn(place, token) || !isObject(place[token])) {
      // The next token picks the container. For "series[1].data" in an empty record, "series" is
      // followed by 1 and becomes a list, then slot 1 is followed by "data" and becomes an object;
      // slot 0 stays empty. A primitive in the way is replaced.
      place[token] = typeof (tokens[position + 1] ?? last) === 'number' ? [] : {};
    }
    place = place[token];
  }
  if (!isObject(place)) return false;
  place[last] = clonePatchValue(value);
  return true;
}

/**
 * Charts that share one value each get their own copy, so a later write to one cannot reach the
 * other. Unsafe keys are left out at every depth.
 */
function clonePatchValue(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(clonePatchValue);
  if (!isObject(value)) return value;
  const members = Object.entries(value).filter(([key]) => !UNSAFE_KEYS.includes(key));
  return Object.fromEntries(members.map(([key, member]) => [key, clonePatchValue(member)]));
}
