import type { DataGroup, GroupRange } from '../../../contracts/sheet';
import type { WorkbookFace } from '../contracts';
import { forEachFreezeRegion } from '../designer/panes';
import { boxOf } from '../geometry/rects';

const borderColor = ['#1677ff', '#13a8a8', '#d48806', '#c41d7f', '#531dab', '#389e0d', '#d4380d', '#1d39c4'];
/** Light fills, one for each border. */
export const groupColor = ['#e6f4ff', '#e6fffb', '#fffbe6', '#fff0f6', '#f9f0ff', '#f6ffed', '#fff2e8', '#f0f5ff'];

/** The colours of a group without any: the same ones each time it is drawn. */
export function colourOf(label: string): { borderColor: string; bgColor: string } {
  const sum = [...label].reduce((total, letter) => total * 31 + letter.charCodeAt(0), 7);
  const place = sum % borderColor.length;
  return { borderColor: borderColor[place]!, bgColor: groupColor[place]! };
}

/** Length of the two strokes of a corner mark, in pixels. */
const MARK = 8;

/** Marks the corners of all ranges of the groups, on the canvas over the cells. */
export function renderGroupBorders(groups: readonly DataGroup[], spreadSheet: Pick<WorkbookFace, 'sheet'>): void {
  const ranges = groups.flatMap(({ group }) => flat(group.manger));
  const { rows, cols } = spreadSheet.sheet.data;
  forEachFreezeRegion(spreadSheet, (context) => {
    context.lineWidth = 1;
    context.lineCap = 'round';
    for (const range of ranges) {
      const { sri: sr, sci: sc, eri: er, eci: ec } = range;
      const { left, top, width, height } = boxOf(rows.axis, cols.axis, { sr, sc, er, ec });
      context.strokeStyle = range.borderColor ?? colourOf(range.label).borderColor;
      context.beginPath();
      for (const [x, y, right, down] of [
        [left, top, 1, 1],
        [left + width, top, -1, 1],
        [left, top + height, 1, -1],
        [left + width, top + height, -1, -1],
      ] as const) {
        context.moveTo(x + right * MARK, y);
        context.lineTo(x, y);
        context.lineTo(x, y + down * MARK);
      }
      context.stroke();
    }
  });
}

const flat = (ranges: readonly GroupRange[]): GroupRange[] =>
  ranges.flatMap((range) => [range, ...flat(range.children ?? [])]);
