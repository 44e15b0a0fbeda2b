/*
 * Puts a report's Spreadsheet into an element, once the formula overrides are installed and the
 * user agent has told a phone from a pc.
 */
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { installFormulaOverrides } from '../../formula';
import { Spreadsheet } from './Spreadsheet';
import type { WorkbookOptions } from './Workbook';

const PHONE = /ipad|iphone os|midp|rv:1\.2\.3\.4|ucweb|android|windows (?:ce|mobile)/i;

/** "phone" or "pc", as the browser calls itself. */
export const browserRedirect = (agent = navigator.userAgent): 'phone' | 'pc' => (PHONE.test(agent) ? 'phone' : 'pc');

/** Shows a report in an element. */
export function spreadsheet(
  element: HTMLElement,
  options: WorkbookOptions = {},
  reportConfig?: unknown,
  datasets?: readonly ReportDatasetEntry[],
  defaultParams: Readonly<Record<string, unknown>> = {},
): Spreadsheet {
  installFormulaOverrides();
  const browserType = browserRedirect();
  // Later spreads win, so these values override the caller's: the bottom bar's menu is off even
  // when asked for, and on a pc the spread of false adds nothing.
  const given = { ...options, showBottombarMenu: false, ...(browserType === 'phone' && { showPreviewToolbar: false }) };
  return new Spreadsheet(element, given, { reportConfig, datasets, defaultParams, browserType });
}
