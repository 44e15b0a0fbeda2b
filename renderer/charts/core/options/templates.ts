import { cellAggType } from '../../../kernel/aggregation';
import { decodeHtml } from '../../../kernel/html/cleanHtml';
import { isMissing } from '../../../kernel/records';
import type { BoundField } from '../../contracts';
import { escapeHtml } from '../base/html';
import { aggregationOfLabel, getColumnName, holdsTextOfKey } from '../base/texts';
import type { DataHandler } from '../data/DataHandler';

/** Texts that authors write for labels and tooltips: the kind of the text, this mark, and a body with field names. */
const SEPARATOR = '**/*';
const PLACEHOLDER = /\$\{((?:(?!\$\{)[^}])*)\}/g;
/** A field name with an aggregation behind it. */
const AGGREGATED = /^(.+?)\(([^()]+)\)$/s;

export interface Placeholder {
  /** All that stands between the braces. */
  name: string;
  fieldName: string;
  /** The name of the aggregation, and its code. */
  aggregate: string | null;
  agg?: number;
}

/** A field as texts and lines name it. The brackets may also belong to its name. */
export function parseFieldText(text: string): Placeholder {
  const [, fieldName = text, aggregate = null] = AGGREGATED.exec(text) ?? [];
  return { name: text, fieldName, aggregate, agg: (aggregate && aggregationOfLabel(aggregate)) || undefined };
}

/** The fields that a template names, in order. */
export const extractAggregations = (text: string): Placeholder[] =>
  Array.from(text.matchAll(PLACEHOLDER), ([, content]) => parseFieldText(decodeHtml(content!)));

/** The bound measure that is meant. */
export function findMeasure(
  measures: readonly BoundField[],
  { name, fieldName, agg }: Placeholder,
): BoundField | undefined {
  const named = (wanted: string) =>
    measures.filter((measure) => [measure.name, getColumnName(measure)].includes(wanted));
  const [whole] = named(name);
  if (whole || !agg) return whole ?? named(fieldName)[0];
  return named(fieldName).find(({ aggregate }) => isAggregation(aggregate, agg));
}

const isAggregation = (aggregate: unknown, code: number) =>
  cellAggType.resolveAggName(aggregate) === cellAggType.AggDict[code];

/** The body of a saved text; nothing where the author left the default. */
export function templateOf(setting: unknown): string | undefined {
  if (typeof setting !== 'string') return undefined;
  const [kind, body] = setting.split(SEPARATOR);
  return !body || body === 'undefined' || holdsTextOfKey(kind!, 'moren') ? undefined : body;
}

/** The body of a label's text. A text without a kind is none of the author's. */
export const labelTemplateOf = (setting: unknown): string | undefined =>
  typeof setting === 'string' && !setting.startsWith(SEPARATOR) ? templateOf(setting) : undefined;

/** The shown values of the fields that a template names, by what stands between its braces. */
export type TemplateValues = ReadonlyMap<string, readonly unknown[]>;

/** Also of a field that only the selector bar or the tooltip has. */
function valuesOf(placeholder: Placeholder, dataHandler: DataHandler): readonly unknown[] {
  const measure = findMeasure(dataHandler.bindMeasures, placeholder);
  if (measure) return dataHandler.getFormatDataByColumn(measure.uuid);
  const { name, fieldName, agg } = placeholder;
  return dataHandler.depthGetDataByColumn(agg ? fieldName : name, agg) ?? [];
}

export const templateValues = (text: string, dataHandler: DataHandler): TemplateValues =>
  new Map(extractAggregations(text).map((placeholder) => [placeholder.name, valuesOf(placeholder, dataHandler)]));

const fill = (text: string, show: (name: string) => string): string =>
  text.replace(PLACEHOLDER, (_, content: string) => show(decodeHtml(content)));

/** The text with a value in the place of one measure; those of other measures stay. */
export const replaceMeasure = (text: string, column: BoundField, value: string): string =>
  text.replace(PLACEHOLDER, (whole) => {
    const [placeholder] = extractAggregations(whole);
    return findMeasure([column], placeholder!) ? value : whole;
  });

interface TooltipTemplate {
  /** Clean markup. */
  txt: string;
  data: TemplateValues;
  dataIndex: number;
  dataHandler: DataHandler;
  /** What stands for a missing value. */
  missing: string;
}

/** The tooltip of one row: its dimension, and the author's text with the values of the row. */
export function tooltipSplice({ txt, data, dataIndex, dataHandler, missing }: TooltipTemplate): string {
  const shown = (value: unknown) => escapeHtml(isMissing(value) ? missing : value);
  const dimension = dataHandler.renderIndexs.at(-1);
  const value = dimension && dataHandler.getFormatDataByColumn(dimension.uuid)[dataIndex];
  const head = dimension ? `<p>${escapeHtml(getColumnName(dimension))}:${shown(value)}</p>` : '';
  return head + fill(txt, (name) => shown(data.get(name)?.[dataIndex]));
}

interface LabelTemplate {
  /** Plain text, as `plainTemplate` makes it. */
  txt: string;
  data: TemplateValues;
  index: number;
}

/** The label of the point at that row. */
export const labelSplice = ({ txt, data, index }: LabelTemplate): string =>
  fill(txt, (name) => String(data.get(name)?.[index] ?? ''));

/** A text for a part of a label with several styles, where a brace would begin or end a part. */
export const richPart = (text: unknown): string =>
  String(text ?? '')
    .replaceAll('{', '｛')
    .replaceAll('}', '｝');

const LINE_END = /<br[^<>]*>|<\/(p|div|li|h\d)>/gi;

/** A template for texts on a canvas, which knows lines and no markup. */
export const plainTemplate = (markup: string): string =>
  decodeHtml(
    markup
      .replace(LINE_END, '\n')
      .replace(/<[^<>]*>/g, '')
      .replaceAll('&nbsp;', ''),
  ).trim();
