import type { PrintOptions } from '../../../contracts/sheet';
import type { Sheet } from '../../grid/view/Sheet';
import { defaultPrintOptions } from '../../output/pages/settings';

/** What the sheet in front shows of its paper at the next picture: where pages end, and what lies behind the cells. */
export function showPaper(
  { data, table }: Pick<Sheet, 'data' | 'table'>,
  { lines, background }: { lines: boolean; background: boolean },
  settings: PrintOptions = data.printOptions ?? defaultPrintOptions,
): void {
  table.showPrintLine = lines;
  table.sheetPrintOptions = settings;
  table._showPrintBgUrl = background;
  table.printBgUrl = settings.params?.imgUrl ?? data.printOptions?.params?.imgUrl ?? null;
}
