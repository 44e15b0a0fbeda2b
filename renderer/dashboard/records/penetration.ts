/** Where a click on a cell, a chart or a button leads, and what it takes along. */
import type { PenetrationConfig } from '../../contracts/dashboard';
import type { Id } from '../../contracts/widget';
import { formatDate } from '../../kernel/dates';
import { withPlainPeriods } from '../../kernel/periods';
import { isRecord } from '../../kernel/records';
import { dateUtils } from '../../kernel/relativeDates';

type ParameterRow = NonNullable<PenetrationConfig['params']>[number];
type NamedValues = readonly { name: string; value: unknown }[];

export interface LinkValues {
  /** Of what was clicked, by field. */
  clicked: NamedValues;
  /** Of the query with which the report is shown. */
  query: NamedValues;
  /** What a filter control holds. */
  control(id: Id): unknown;
  /** The share under which the page is seen; empty for users of the organisation. */
  shareUid: string;
  /** Of the page itself. */
  origin: string;
  /** Of the platform server, where it isn't the page's. */
  serverOrigin?: string;
  now: Date;
  /** A field that the clicked thing doesn't have adds no parameter, in place of an empty one. */
  leavesOutMissing?: boolean;
}

export const isFormTarget = ({ reportType }: Pick<PenetrationConfig, 'reportType'>): boolean => reportType === 'form';

/** The address to open. Empty: there is nothing to open. */
export function buildReportUrl(content: PenetrationConfig | null | undefined, values: LinkValues): string {
  const target = content && targetOf(content, values.origin);
  if (!target) return '';
  const isOwn = [values.origin, values.serverOrigin].includes(target.origin);
  const query = target.searchParams;
  if (isOwn && values.shareUid) query.set('share_uid', values.shareUid);
  const fixed = isOwn ? ['id', 'share_uid'].filter((name) => query.has(name)) : []; // no parameter leads elsewhere
  const parameters = (content.params ?? []).flatMap((row) => {
    if (!row.key || fixed.includes(row.key)) return [];
    const value = parameterOf(row, values);
    return value === undefined && Number(row.type) === FIELD && values.leavesOutMissing ? [] : { key: row.key, value };
  });
  // Only reports know what is written for an hour.
  const isReport = isOwn && !isFormTarget(content);
  for (const { key, value } of isReport ? parameters : withPlainPeriods(parameters))
    query.set(key, parameterText(value));
  return target.href;
}

const OUTSIDE = 2;

function targetOf(content: PenetrationConfig, origin: string): URL | undefined {
  const { linkType, linkUrl, reportId } = content;
  if (Number(linkType) === OUTSIDE) {
    const text = String(linkUrl ?? '').trim();
    if (!text || !URL.canParse(text, origin)) return undefined;
    const target = new URL(text, origin);
    return /^https?:$/.test(target.protocol) ? target : undefined; // no scripts, no files
  }
  if (reportId === undefined || reportId === null || reportId === '') return undefined;
  const target = new URL(isFormTarget(content) ? '/form-preview' : '/report-preview', origin);
  target.searchParams.set('id', String(reportId));
  return target;
}

const FIELD = 1;
const CONTROL = 3;
const RELATIVE_DATE = 4;

function parameterOf(row: ParameterRow, { clicked, query, control, now }: LinkValues): unknown {
  switch (Number(row.type)) {
    case FIELD:
      return [...clicked, ...query].find(({ name }) => name === row.value)?.value;
    case CONTROL:
      return control(row.value as Id);
    case RELATIVE_DATE:
      return relativeDate(row, now) ?? row.value;
    default:
      return row.value;
  }
}

/** A value of a query as an address and a log write it: several, and both ends of a range, with a comma between them. */
export function parameterText(value: unknown): string {
  if (value instanceof Date) return sliceDate(value, 3) as string;
  if (isRecord(value)) return parameterText([value.start, value.end]);
  return Array.isArray(value) ? value.map(parameterText).join(',') : String(value ?? '');
}

/** The date that a row names by its distance from today, as the row wants it written. */
export function relativeDate({ date = 1, dateFormatter = 1 }: Partial<ParameterRow>, now: Date) {
  const found = dateUtils(date, now);
  return found && sliceDate(found, dateFormatter);
}

/** 1 is the year as a number, 2 the month, all else the day. */
export function sliceDate(date: Date, format: unknown): number | string {
  if (Number(format) === 1) return date.getFullYear();
  return formatDate(date, Number(format) === 2 ? 'yyyy-MM' : 'yyyy-MM-dd');
}

const DIALOG = { width: 960, height: 540 };

/** The dialog in which a target opens. Texts such as "80%" are sizes too. */
export function linkDialogSize({ style }: PenetrationConfig): { width: number | string; height: number | string } {
  const { width, height } = style ?? {};
  return {
    width: normalizeDialogDimension(width, DIALOG.width),
    height: normalizeDialogDimension(height, DIALOG.height),
  };
}

export function normalizeDialogDimension(value: unknown, fallback: number): number | string {
  const text = String(value ?? '').trim();
  const size = Number(text);
  if (!text) return fallback;
  if (Number.isFinite(size) && size > 0) return size;
  return typeof value === 'number' || Number.isFinite(size) ? fallback : text;
}
