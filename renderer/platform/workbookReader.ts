/** Spreadsheet files for reading. Both libraries are large: they load with the first file. */
type StyledReader = typeof import('@cj-tech-master/excelts');
type PlainReader = typeof import('xlsx');

let styled: Promise<StyledReader> | undefined;

/** Reads .xlsx with all styles. */
export function _loadStyledWorkbookReader(): Promise<StyledReader> {
  styled ??= import('@cj-tech-master/excelts');
  return styled;
}

/** Reads older files, and formats numbers as spreadsheets do. */
export function loadPlainWorkbookReader(): Promise<PlainReader> {
  return import('xlsx');
}
