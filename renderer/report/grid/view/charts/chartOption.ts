import type { AxisOption, ChartOption, SeriesOption } from '../../../../contracts/chartOption';
import { type GroupData, nameOfField, type Observation } from './groupData';

/** The values that the reader has chosen, by field. A field that isn't named shows all. */
export type ChartChoice = Readonly<Record<string, readonly string[]>>;

const isChosen = ({ texts }: Observation, choice: ChartChoice) =>
  Object.entries(choice).every(([field, values]) => values.includes(texts[field] ?? ''));

const distinct = (texts: readonly string[]) => [...new Set(texts)];

const labelWith = (texts: Observation['texts'], fields: readonly string[]) =>
  fields.map((field) => texts[field] ?? '').join('\n');

/** The last field names the rows, unless two of them share its value: then all do. */
function axisOf(fields: readonly string[], observations: readonly Observation[]): readonly string[] {
  const countWith = (names: readonly string[]) =>
    new Set(observations.map(({ texts }) => labelWith(texts, names))).size;
  const last = fields.slice(-1);
  return countWith(last) === countWith(fields) ? last : fields;
}

/** The stored option with the numbers of a data group in it. */
export function chartOption(
  stored: ChartOption,
  isPie: boolean,
  { indexs, columns, values, observations }: GroupData,
  choice: ChartChoice = {},
): ChartOption {
  const shown = observations.filter((observation) => isChosen(observation, choice));
  const axisFields = axisOf(indexs.length > 0 ? indexs : columns, observations);
  const seriesFields = indexs.length > 0 ? columns : [];
  const labelOf = ({ texts }: Observation) => labelWith(texts, axisFields);
  const first = ([stored.series].flat()[0] ?? {}) as SeriesOption;
  const axisName = nameOfField(axisFields.at(-1) ?? '');

  if (isPie) {
    const data = shown
      .filter(({ field }) => field === values[0])
      .map((observation) => ({ name: labelOf(observation), value: observation.value }));
    return { ...stored, series: [{ ...first, name: axisName, data }] };
  }
  // Numbers that stand side by side in a cross table are series of their own.
  const nameOf = ({ field, texts }: Observation) =>
    [
      ...seriesFields.map((name) => texts[name] ?? ''),
      ...(seriesFields.length === 0 || values.length > 1 ? [nameOfField(field)] : []),
    ].join(' ');
  const names = shown.length > 0 ? distinct(shown.map(nameOf)) : values.map(nameOfField);
  const places = new Map<string, { label: string; values: Map<string, number> }>();
  const rowsOf = new Map<string, number[]>();
  for (const observation of shown) {
    const [label, name] = [labelOf(observation), nameOf(observation)];
    // Rows of a list may be called alike: each has its own place.
    const rows = rowsOf.get(`${label}\0${name}`) ?? [];
    if (rows.at(-1) !== observation.row) rows.push(observation.row);
    rowsOf.set(`${label}\0${name}`, rows);
    const place = places.get(`${label}\0${rows.length}`) ?? { label, values: new Map() };
    places.set(`${label}\0${rows.length}`, place);
    place.values.set(name, observation.value);
  }
  const categories = [...places.values()];
  const series = names.map((name) => ({ ...first, name, data: categories.map((one) => one.values.get(name) ?? null) }));
  const axis = ([stored.xAxis].flat()[0] ?? {}) as AxisOption;
  const isLong = axisFields.length > 1;
  return {
    ...stored,
    xAxis: {
      ...axis,
      name: axisName,
      data: categories.map(({ label }) => label),
      ...(isLong && { axisLabel: { ...axis.axisLabel, interval: 0, rotate: 45 } }),
    },
    series,
  };
}

/** The values of each field that a reader can choose among. */
export const choicesOf = ({ indexs, columns, observations }: GroupData): Record<string, string[]> =>
  Object.fromEntries(
    [...indexs, ...columns].map((field) => [field, distinct(observations.map(({ texts }) => texts[field] ?? ''))]),
  );
