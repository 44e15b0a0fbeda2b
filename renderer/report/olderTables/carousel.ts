import { normalizeShow } from '../../dashboard/records/headerTree';
import { Carousel } from '../../dashboard/table/host/carousel';
import type { Sheet } from '../grid/view/Sheet';
import type { Carousel as Settings } from './contracts';

/** Who plays a table without a pause moves it so far in a second, for each step of speed. */
const PIXELS_PER_SECOND = 30;
const WITHOUT_PAUSE = 1;

interface PlayedTable {
  readonly page: number;
  readonly pages: number;
  turnTo(page: number): void;
  /** It has shown everything, and begins anew. */
  finished(): void;
}

/** Plays a sheet as dashboards play their tables. */
export const playSheet = (sheet: Sheet, table: PlayedTable): Carousel =>
  new Carousel({
    renderer: {
      get scrollTop() {
        return sheet.data.scroll.y;
      },
      get maxScrollTop() {
        return sheet.verticalScrollbar.end;
      },
      scrollTo: ({ top }) => sheet.verticalScrollbar.move({ top }),
      rowGeometry: {
        findIndex: (offset) => sheet.data.rows.axis.at(sheet.data.freezeTotalHeight() + offset).index,
        getOffset: (index) => sheet.data.rows.axis.start(index) - sheet.data.freezeTotalHeight(),
      },
    },
    pages: {
      get current() {
        return table.page;
      },
      get total() {
        return table.pages;
      },
    },
    pixelsPerSecond: PIXELS_PER_SECOND,
    changePage: (page) => table.turnTo(page),
    linkTopRow: () => {},
    finished: () => table.finished(),
  });

/** The settings of a table that plays; nothing for one that stands still, as it does without any speed. */
export function settingsToPlay(carousel: Settings | undefined): Settings | undefined {
  const { open, scrollType, speed = 1 } = carousel ?? {};
  const isStill = (Number(scrollType) || WITHOUT_PAUSE) === WITHOUT_PAUSE && !(Number(speed) > 0);
  return normalizeShow(open, false) && !isStill ? { ...carousel, open: true } : undefined;
}
