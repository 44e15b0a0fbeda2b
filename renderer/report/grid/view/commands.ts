/*
 * Turns the command names of the cell menu and the toolbar into calls on a sheet. Both entry
 * points look a name up in a table first, and toolbar buttons such as copy and clearformat go on
 * through runCommand. The commands in OTHERS and TOOLBAR end there, whereas what else runCommand
 * handles changes the data first and then clears the clipboard and resets the sheet.
 */
import type { CellPart } from '../contracts';
import { refuse } from './bindClipboard';
import type { Sheet } from './Sheet';

/** Rows and columns that come or go. */
const STRUCTURE: Record<string, (sheet: Sheet, count: number) => void> = {
  'insert-row-top': ({ data }, count) => data.insert('row', count),
  'insert-row-bottom': ({ data }, count) => data.insertRBottom(count),
  'insert-column-left': ({ data }, count) => data.insert('column', count),
  'insert-column-right': ({ data }, count) => data.insertCR(count),
  'delete-row': ({ data }) => data.delete('row'),
  'delete-column': ({ data }) => data.delete('column'),
};

/** Whether a command brings or takes rows or columns. */
export const isStructural = (command: string): boolean => command in STRUCTURE;

const clears: Record<string, CellPart> = {
  'delete-cell': 'all',
  'delete-cell-format': 'format',
  'delete-cell-text': 'text',
};

const OTHERS: Record<string, (sheet: Sheet) => unknown> = {
  copy: ({ clipboard }) => clipboard.copy(),
  cut: ({ clipboard }) => clipboard.cut(),
  paste: ({ clipboard }) => clipboard.paste('all'),
  'paste-value': ({ clipboard }) => clipboard.paste('text'),
  'paste-format': ({ clipboard }) => clipboard.paste('format'),
  adjustHeightOrWight: (sheet) => sheet.buildDialog(),
};

/** Does what an item of the cell menu says. */
export function runCommand(sheet: Sheet, command: string, count = 1): void {
  // The return keeps copy and cut away from clipboard.clear() below, which would otherwise come
  // right after they had filled it.
  if (OTHERS[command]) {
    OTHERS[command](sheet);
    return;
  }
  const { data } = sheet;
  if (STRUCTURE[command]) STRUCTURE[command](sheet, count);
  else if (clears[command]) data.deleteCell(clears[command], refuse);
  else if (command === 'hide') data.hideRowsOrCols(sheet.adjustRC === 'col');
  else if (command === 'unhide') data.unhideRowsOrCols(sheet.adjustRC === 'col');
  else if (command === 'cell-editable') data.setSelectedCellAttr('editable', true);
  else if (command === 'cell-non-editable') data.setSelectedCellAttr('editable', false);
  // A name that no branch knows gets here as well: it changes no data, but the clipboard is
  // cleared and the sheet reset all the same.
  sheet.clipboard.clear();
  sheet.sheetReset();
  // Sent after the reset, with the command but without the count.
  if (STRUCTURE[command]) sheet.trigger('insert-delete-rc', command);
}

const TOOLBAR: Record<string, (sheet: Sheet, value: unknown) => unknown> = {
  undo: (sheet) => sheet.undo(),
  redo: (sheet) => sheet.redo(),
  copy: (sheet) => runCommand(sheet, 'copy'),
  cut: (sheet) => runCommand(sheet, 'cut'),
  paste: (sheet) => runCommand(sheet, 'paste'),
  clearformat: (sheet) => runCommand(sheet, 'delete-cell-format'),
  paintformat: ({ clipboard }, value) => clipboard.paintFormat(Boolean(value)),
  freeze: (sheet, value) => {
    const { ri, ci } = sheet.data.selector;
    // With ri 3 and ci 2 selected, a truthy value gives freeze(3, 2) and a falsy one freeze(0, 0).
    sheet.freeze(value ? ri : 0, value ? ci : 0);
  },
  group: (sheet) => sheet.trigger('groupment'),
  importXlsx: (sheet) => sheet.trigger('importXlsx'),
  // The workbook's own dialogs answer these.
  link: () => undefined,
  chart: () => undefined,
  print: () => undefined,
};

/** Does what a button of the designer's toolbar says; any other name is a property of the selected cells. */
export function toolbarChange(sheet: Sheet, command: string, value: unknown): void {
  if (TOOLBAR[command]) {
    TOOLBAR[command](sheet, value);
    return;
  }
  // Both indent buttons write the same property, so the direction has to be in the value.
  sheet.data.setSelectedCellAttr(command === 'indentReduce' ? 'indent' : command, value);
  if (command === 'formula' && !sheet.data.selector.multiple) sheet.editorSet();
  sheet.sheetReset();
}
