/** The codes by which the server tells kinds of reports and sheets apart. */
export const reportType: Record<number, string> = {
  10: '大屏',
  1: '电脑',
  2: '手机',
  3: '电脑+手机',
  15: '填报表格',
  16: '填报表格',
  17: '填报表格',
};

export const sheetType: Record<number, string> = { 20: '电脑+手机', 21: '电脑', 22: '手机' };

const REPORT = 1;

/** Whether a code is one of a report (kind 1), or of a sheet. */
export function checkReport(code: number | string, kind: number): boolean {
  return Object.hasOwn(kind === REPORT ? reportType : sheetType, code);
}
