import type { DataBlock } from '../../../contracts/widget';
import type { AdHocChartBinding } from '../../../contracts/workspace';
import { resultColumns } from './request';

/**
 * An answer with the columns that were asked for, under the names that the widget's record knows. They come in the order of the
 * request; by their names they are only told apart where some stand in another order.
 */
export function normalizeChartDataset(answer: DataBlock, binding: AdHocChartBinding): DataBlock {
  const { names } = resultColumns(binding);
  const given = answer.columns.map(String);
  const isInOrder =
    given.length === names.length && given.every((name, place) => name === names[place] || !names.includes(name));
  if (isInOrder && given.every((name, place) => name === names[place])) return answer;
  const taken = new Set<number>();
  const places = names.map((name, place) => {
    const found = isInOrder ? place : given.findIndex((own, at) => own === name && !taken.has(at));
    taken.add(found);
    return found;
  });
  const shown = names.filter((_, place) => places[place]! >= 0);
  const held = places.filter((place) => place >= 0);
  const { masked_columns: masked = {} } = answer;
  const masks = shown.flatMap((name, place) => {
    const mask = masked[given[held[place]!]!];
    return mask ? [[name, mask]] : [];
  });
  return {
    columns: shown,
    data: isInOrder ? answer.data : answer.data.map((row) => held.map((place) => row[place])),
    masked_columns: Object.fromEntries(masks),
  };
}
