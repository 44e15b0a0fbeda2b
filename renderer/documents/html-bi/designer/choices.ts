import { paletteGroups } from '../../../dashboard/palette';
import type { AggregationName } from '../../../kernel/aggregation';
import type { HtmlBiComponent } from '../types';

/** Groups of the palette whose widgets show rows. */
const GROUPS: readonly string[] = [
  ...['bar', 'line', 'pie', 'point', 'dial', 'map', 'statistics', 'relation', 'display', 'tables', 'models'],
];
/** What stands there without any. The page itself has texts and pictures. */
const WITHOUT_ROWS = ['Label', 'ImageData', 'Richtext', 'WebPage', 'GanttTable'];

/** A table of the page itself, which its styles dress. */
export const PLAIN_TABLE = 'Table';

interface Choice {
  label: string;
  value: string;
}

type Say = (key: string) => string;

/** How a component can look, in the groups in which authors know them. */
export function viewChoices(
  kind: HtmlBiComponent['kind'],
  say: Say,
): (Choice | { label: string; options: Choice[] })[] {
  if (kind === 'value') return ['text', 'card', 'flip'].map((value) => ({ value, label: say(`values.${value}`) }));
  if (kind === 'filter') return [{ value: 'Select', label: say('select') }];
  const groups = paletteGroups().filter(({ key }) => GROUPS.includes(key));
  return [
    { value: 'ECharts', label: say('ownOption') },
    { value: PLAIN_TABLE, label: say('plainTable') },
    ...groups.map(({ text, childArr }) => ({
      label: text,
      options: childArr.flatMap((one) =>
        WITHOUT_ROWS.includes(one.type) ? [] : [{ value: one.type, label: one.text }],
      ),
    })),
  ];
}

/** Of a single column, as a figure for readers. */
type Offered = Exclude<AggregationName, 'head' | 'tail' | 'sumEmpty' | 'meanEmpty' | 'weightMean'>;
/** In the order in which authors look for them. */
const OFFERED: Record<Offered, true> = { sum: true, mean: true, max: true, min: true, count: true, dcount: true };
export const AGGREGATES = [...(Object.keys(OFFERED) as Offered[]), 'none'] as const;
