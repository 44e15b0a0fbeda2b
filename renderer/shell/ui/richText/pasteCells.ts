import {
  CellSelection,
  handlePaste,
  isInTable,
  __pastedCells as pastedCells,
  selectedRect,
  splitCell,
} from 'prosemirror-tables';
import type { EditorProps, EditorView } from 'prosemirror-view';

/**
 * What is pasted into a table from another one takes the places of its cells. The library puts new cells anywhere when one
 * there reaches over the upper or lower edge of the pasted ones, so that such cells are taken apart first.
 */
export const pasteCells: NonNullable<EditorProps['handlePaste']> = (view, event, slice) => {
  const pasted = isInTable(view.state) ? pastedCells(slice) : null;
  if (pasted) takeApart(view, pasted);
  return Boolean(handlePaste(view, event, slice));
};

function takeApart(view: EditorView, pasted: { width: number; height: number }): void {
  const { map, tableStart, top, bottom, left, right } = selectedRect(view.state);
  const isRange = view.state.selection instanceof CellSelection;
  const edges = [top, isRange ? bottom : top + pasted.height];
  const lastColumn = isRange ? right : left + pasted.width;
  const crossing = [...new Set(map.map)].filter((cell) => {
    const own = map.findCell(cell);
    const isMeant = own.left < lastColumn && own.right > left;
    return isMeant && edges.some((edge) => own.top < edge && own.bottom > edge);
  });
  let { selection } = view.state;
  // From the last one on, those before it stay where they are.
  for (const cell of crossing.sort((one, other) => other - one)) {
    const chosen = CellSelection.create(view.state.doc, tableStart + cell);
    splitCell(view.state.apply(view.state.tr.setSelection(chosen)), (split) => {
      selection = selection.map(split.doc, split.mapping);
      view.dispatch(split.setSelection(selection));
    });
  }
}
