import type { LMChart } from '../../../../../charts/core/LMChart';
import type { FieldLists } from '../../../../../contracts/widget';
import type { PanelContext } from '../../../../designer-panels/contracts';
import type { Board } from '../Board';

const NO_FIELDS: FieldLists = { indexs: [], columns: [], selectors: [], filters: [], tooltips: [] };

/** What controls of settings may know of the page and of one of its widgets, always as it is now. */
export const contextOf = (board: Board, id = ''): PanelContext => {
  const drawn = () => board.dashboard.charts[id] as unknown as LMChart | undefined;
  return {
    options: board.options,
    get chart() {
      return board.canvas.getControl(id)?.chart;
    },
    get page() {
      return board.config;
    },
    sources: [],
    fields: () => drawn()?.dataHandler.option ?? NO_FIELDS,
    preview: drawn,
  };
};
