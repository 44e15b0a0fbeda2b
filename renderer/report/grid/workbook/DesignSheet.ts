import type { ReportV2Config } from '../../../contracts/reportTemplate';
import { detectFormat } from '../../template/detect';
import { compatible } from '../../template/upgrade';
import { Workbook, type WorkbookOptions } from './Workbook';

/** The workbook that the report designer edits. */
export class DesignSheet extends Workbook {
  /** For the designer's use. */
  config: Record<string, unknown> = {};
  /** The template that was opened. What its report says beside the sheets is stored again. */
  _v2Config: ReportV2Config | null = null;

  /** The container may also be named by a selector. */
  constructor(container: HTMLElement | string, options: WorkbookOptions = {}) {
    const element = typeof container === 'string' ? document.querySelector<HTMLElement>(container) : container;
    if (!element) throw new Error(`No element for the sheets: ${String(container)}`);
    // An author wants to see the formulas, not what they give without data.
    super(element, { showPreviewToolbar: false, renderFormularText: false, ...options });
  }

  get sheetType(): string {
    return 'design';
  }

  override designData(template: unknown, count?: number): this {
    this._v2Config = detectFormat(template) === 'unknown' ? null : compatible(template);
    return super.designData(template, count);
  }
}
