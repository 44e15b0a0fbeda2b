/*
 * Offers a settings dialog for each way a cell can show its content, and `formatDialogs` finds it
 * by name. An opener reads the selection, does nothing without one, fills the dialog from the
 * selected cell and gives `editSettings` a callback that writes to the whole range. Text, number
 * and date settings go into the format of the style; pictures and codes are stored as fields of
 * the cells.
 */
import type { SheetCell } from '../../../../contracts/sheet';
import type { DesignHost, Row } from '../../contracts';
import { editSettings } from '../../editSettings';
import { setCells, setElement, setFormat } from '../../engine/commands';
import {
  barcodeRows,
  changedFormat,
  dateRows,
  type FormatSettings,
  formatSettings,
  numberRows,
  pictureRows,
  pictureSettings,
  qrCodeRows,
  textRows,
} from '../../formats/rows';

/** How the selected cells show what they have: a dialog for each kind of cell. */

const titleOf = (name: string) => `【${name}】-元素格式设置`;

/**
 * The name and rows are fixed when the table below is built; the host comes with each opening.
 */
const formatDialog =
  (name: string, rows: readonly Row<FormatSettings>[]) =>
  (host: DesignHost): void => {
    const selected = host.selected();
    if (!selected) return;
    const { cell, range } = selected;
    // A cell without a style looks up index -1, which finds nothing, so the dialog starts from
    // `formatSettings` of an undefined format.
    const style = host.spreadSheet.sheet.data.styles[cell?.styleRef ?? -1];
    void editSettings(host, { title: titleOf(name), rows }, formatSettings(style?.format), (data, changed, whole) =>
      setFormat(data, range, changedFormat(changed, whole)),
    );
  };

/**
 * Serves the barcode and the QR code. `read` gives the starting values, where a missing or zero
 * type becomes 1.
 */
const codeDialog =
  <Code extends Partial<SheetCell>>(name: string, rows: readonly Row<Code>[], read: (cell: SheetCell | null) => Code) =>
  (host: DesignHost): void => {
    const selected = host.selected();
    if (!selected) return;
    const { cell, range } = selected;
    const dialog = { title: titleOf(name), note: `说明：将单元格中的内容按${name}进行显示。`, rows };
    void editSettings<Code>(host, dialog, read(cell), (data, changed) => {
      // Confirming also turns the cells into this kind of element, which the picture dialog does
      // not do. `changed` then adds the settings that were altered.
      setElement(data, range, name);
      setCells(data, range, changed);
    });
  };

function openPicture(host: DesignHost): void {
  const selected = host.selected();
  if (!selected) return;
  const { cell, range } = selected;
  void editSettings(host, { title: titleOf('图片'), rows: pictureRows }, pictureSettings(cell), (data, changed) =>
    setCells(data, range, changed),
  );
}

/** By the name that the toolbar has for the kind. */
export const formatDialogs: Readonly<Record<string, (host: DesignHost) => void>> = {
  文本: formatDialog('文本', textRows),
  数值: formatDialog('数值', numberRows),
  日期: formatDialog('日期', dateRows),
  图片: openPicture,
  条形码: codeDialog('条形码', barcodeRows, (cell) => ({ barCodeType: cell?.barCodeType || 1 })),
  二维码: codeDialog('二维码', qrCodeRows, (cell) => ({ codeType: cell?.codeType || 1 })),
};
