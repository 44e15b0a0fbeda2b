/*
 * Lets the user give one size to the rows or columns that are selected. The selection is read when
 * the dialog opens, and OK applies either a fixed size or a fitted height to those same lines,
 * then resets the sheet and closes. The close field holds the teardown of the dialog on screen, so
 * opening again first removes the earlier one.
 */
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmCheckbox } from '../../../widgets/choice/LmCheckbox';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { BasicModal } from '../../../widgets/report/BasicModal';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { Sheet } from './Sheet';
import { fitHeights, setSizes } from './sizes';

/** The dialog for the height of rows or the width of columns. */
export class SizeDialogs {
  private close: (() => void) | undefined;

  constructor(private readonly sheet: Sheet) {}

  open(): void {
    this.close?.();
    const { adjustRC, data } = this.sheet;
    if (adjustRC === 'range') return;
    const isColumn = adjustRC === 'col';
    const { sri, sci, eri, eci } = data.selector.range;
    // With columns 2 to 5 selected this is [2, 5], and the input starts with the width of column
    // 5, the last one.
    const lines: [number, number] = isColumn ? [sci, eci] : [sri, eri];
    const content = h('div', `${REPORT_PREFIX}-size-dialog`);
    const size = new LmInputNumber(content.el, {
      label: displayText(isColumn ? '列宽' : '行高'),
      value: isColumn ? data.cols.getWidth(eci) : data.rows.getHeight(eri),
      min: 1,
      max: 2000,
    });
    let isFitted = !isColumn && data.rows.get(eri)?.auto === true;
    size.setDisabled(isFitted);
    // Only rows grow with their content.
    const auto = isColumn
      ? undefined
      : new LmCheckbox(content.el, {
          children: displayText('自动调整行高'),
          checked: isFitted,
          onChange: (checked: boolean) => {
            isFitted = checked;
            size.setDisabled(checked);
          },
        });
    const modal = new BasicModal({
      title: isColumn ? '列宽' : '行高',
      content: content.el,
      width: 320,
      centered: true,
      onOk: () => {
        const value = size.getValue();
        if (isFitted) fitHeights(data, lines);
        else if (value !== null) setSizes(data, isColumn, lines, value);
        this.sheet.sheetReset();
        this.close?.();
      },
      onCancel: () => this.close?.(),
    });
    this.close = () => {
      // Cleared before the teardown, so a call that comes back through onCancel while the modal
      // closes finds nothing left to do.
      this.close = undefined;
      modal.close();
      size.destroy();
      auto?.destroy();
      modal.destroy();
    };
    modal.open();
  }

  destroy(): void {
    this.close?.();
  }
}
