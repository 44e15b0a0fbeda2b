/*
 * Rewrites the older side and distance of a legend, first across and then down, as a value under
 * the side's own name.
 */
import { isGiven, type PlainRecord } from '../../../kernel/records';

/** The place of a legend was a side with a distance. Changes the record that it gets. */
export function postProcessLegend(legend: PlainRecord | undefined): void {
  if (!legend) return;
  moveToSide(legend, ['OffsetStartX', 'leftDistance'], ['left', 'right']);
  moveToSide(legend, ['OffsetStartY', 'topDistance'], ['top', 'bottom']);
}

function moveToSide(
  legend: PlainRecord,
  [side, distance]: readonly [string, string],
  [near, far]: readonly [string, string],
): void {
  if (side in legend || distance in legend) {
    const { [side]: start, [distance]: space } = legend;
    // A side 'right' with the distance 20 becomes right: 20. With the distance 0 the side itself
    // is kept as a word under the near key, unless either side is set already.
    if (isGiven(space) && Number(space) !== 0) legend[start === far ? far : near] = space;
    else if (!isGiven(legend[near]) && !isGiven(legend[far])) legend[near] = start || near;
    delete legend[side];
    delete legend[distance];
  }
  if (!isGiven(legend[near]) && !isGiven(legend[far])) legend[near] = near;
}
