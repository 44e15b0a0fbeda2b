import { textOfMarkup } from '../../kernel/html/markup';
import { deepCopy, isRecord, type PlainRecord, recordOf } from '../../kernel/records';
import type { ChartOption } from '../../platform/drawing';
import { serverAddress } from '../../shell/core/serverAddress';
import { buildNumberFormatter, isFunctionText } from './formatters';

/** Puts a formatter of our own in the place of a written one; without one the library's usual labels show. */
export function normalizeStringifiedFormatter(target: PlainRecord): void {
  if (!isFunctionText(target.formatter)) return;
  const formatter = buildNumberFormatter(target.formatter);
  if (formatter) target.formatter = formatter;
  else delete target.formatter;
}

const NAMES = ['name', 'text', 'subtext'];
const ROWS = ['data', 'source'];

/** A function that nobody runs. Its text would be taken for a size or the end of an axis, and the marks would be gone. */
const isLostCode = (owner: string, name: string, text: string): boolean =>
  isFunctionText(text) && /=>|\{/.test(text) && !NAMES.includes(name) && !ROWS.includes(owner);

/** Rewrites the formatters of a configuration, in place. Only labels and axes know how to show a scaled number. */
export function walkChartConfig(value: unknown, key = '', inFormatterScope = false): void {
  if (Array.isArray(value)) {
    for (const entry of value) walkChartConfig(entry, key, inFormatterScope);
    return;
  }
  if (!isRecord(value)) return;
  const isInScope = inFormatterScope || key === 'axisLabel' || key === 'label';
  if (isInScope) normalizeStringifiedFormatter(value);
  for (const [name, member] of Object.entries(value)) {
    if (typeof member !== 'string') walkChartConfig(member, name, isInScope);
    else if (isLostCode(key, name, member)) delete value[name];
    else keepOwnPicture(value, name, member);
  }
}

const IMAGE = 'image://';

/** The address of a picture can tell its site what the agent knows: pictures come with the answer, or from the server. */
function keepOwnPicture(owner: PlainRecord, name: string, text: string): void {
  const isSymbol = text.startsWith(IMAGE);
  if (!isSymbol && name !== 'image') return;
  const address = isSymbol ? text.slice(IMAGE.length) : text;
  const own = address.startsWith('data:image/') ? address : serverAddress(address);
  if (own !== address || own.startsWith('data:')) owner[name] = (isSymbol ? IMAGE : '') + own;
  else delete owner[name];
}

/** Tooltips are texts here: what was written as markup keeps its lines. */
function plainTooltip(tooltip: unknown): PlainRecord {
  const own = { ...recordOf(tooltip) };
  if (typeof own.formatter === 'string') own.formatter = textOfMarkup(own.formatter.replace(/<br\s*\/?>/gi, '\n'));
  return { ...own, renderMode: 'richText' };
}

export interface AnswerChart {
  option: ChartOption;
  /** Where its title leads, by the place of the title. */
  links: ReadonlyMap<number, { address: string; text: string }>;
}

/** The configuration of an answer as it can be drawn. The answer's own stays as it is. */
export function readAnswerChart(config: unknown): AnswerChart {
  const option = recordOf(deepCopy(config));
  walkChartConfig(option);
  const titles = (Array.isArray(option.title) ? option.title : [option.title]).filter(isRecord);
  const links = new Map(
    titles.flatMap(({ link, text = '', subtext = '' }, place) =>
      typeof link === 'string' && link ? [[place, { address: link, text: `${text} ${subtext}` }] as const] : [],
    ),
  );
  for (const title of titles) title.triggerEvent = true;
  return { option: { ...option, tooltip: plainTooltip(option.tooltip) } as ChartOption, links };
}
