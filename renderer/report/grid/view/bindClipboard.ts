import { copyText } from '../../../platform/clipboard';
import { listen, type Release } from '../../../widgets/base/events';
import { displayText } from '../../../widgets/base/texts';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { filledValue } from '../cells/cellText';
import type { CellPart } from '../contracts';
import { selectionAsText } from '../model/clipboard';
import type { Sheet } from './Sheet';

export interface SheetClipboard {
  copy(): void;
  cut(): void;
  paste(what: CellPart): Promise<void>;
  /** Pastes what the sheet itself holds. */
  pasteOwn(): void;
  /** Copies the look of the selected cells, which the next selected ones take until something else is copied. */
  paintFormat(isOn: boolean): void;
  /** Forgets what was copied. */
  clear(): void;
  release: Release;
}

/** Their text alone would take hundreds of megabytes. */
const MOST_CELLS = 3_000_000;

const plain = (text: string) => text.replaceAll('\r\n', '\n').trimEnd();
/** Tells the user why cells stay as they are. */
export const refuse = (message: string) => void LmMessage.error(displayText(message));

/** The system's clipboard and the sheet's own, which also holds looks, merges and formulas. */
export function bindClipboard(sheet: Sheet): SheetClipboard {
  const { input } = sheet.selector;
  /** What the sheet gave to the system. Any other text there is newer than the sheet's own cells. */
  let written: string | undefined;

  const setPainting = (isOn: boolean) => {
    if (isOn === sheet.isPaintingFormat) return;
    sheet.isPaintingFormat = isOn;
    sheet.overlayerEl.el.classList.toggle(`${REPORT_PREFIX}-paintformat-mode`, isOn);
    sheet.trigger('paintformat', isOn);
  };
  const clear = () => {
    setPainting(false);
    sheet.selector.hideClipboard();
  };
  const take = (isCut: boolean): string => {
    const { data } = sheet;
    const [rows, columns] = data.selector.size;
    if (rows * columns > MOST_CELLS) {
      LmMessage.warning(displayText('选中的单元格太多，无法复制'));
      return '';
    }
    setPainting(false);
    if (isCut) data.cut();
    else data.copy();
    sheet.selector.place();
    const values = sheet.table.templateValues();
    written = selectionAsText(data, (...cell) => filledValue(...cell, () => values));
    return written;
  };
  const copyByCommand = async (isCut: boolean) => {
    try {
      await copyText(take(isCut));
    } catch (error) {
      console.error('text copy to the system clipboard error  ', error);
    }
  };
  const put = (what: CellPart, text: string | undefined) => {
    const { data } = sheet;
    if (data.settings.mode === 'read') return;
    const isOwn = text === undefined || (written !== undefined && plain(text) === plain(written));
    const hasCells = isOwn && !data.clipboard.isClear;
    // A text from elsewhere has no look to paste.
    if (!hasCells && what === 'format') return;
    if (hasCells ? data.paste(what, refuse) : text && data.pasteFromText(text, refuse)) sheet.sheetReset();
  };
  const readSystem = async () => {
    try {
      return await navigator.clipboard.readText();
    } catch {
      // The user has not allowed it: what the sheet itself holds can still be pasted.
      return undefined;
    }
  };

  const onCopy = (isCut: boolean) => (event: ClipboardEvent) => {
    event.preventDefault();
    event.clipboardData?.setData('text/plain', take(isCut));
  };
  const releases = [
    listen(input, 'copy', onCopy(false)),
    listen(input, 'cut', onCopy(true)),
    listen(input, 'paste', (event) => {
      event.preventDefault();
      put('all', event.clipboardData?.getData('text/plain'));
    }),
  ];

  return {
    copy: () => void copyByCommand(false),
    cut: () => void copyByCommand(true),
    paste: async (what) => put(what, await readSystem()),
    pasteOwn: () => put('all', undefined),
    paintFormat(isOn) {
      if (!isOn) {
        clear();
        return;
      }
      setPainting(true);
      sheet.data.copy();
      sheet.selector.place();
      requestAnimationFrame(() => sheet.selector.focus());
    },
    clear,
    release() {
      for (const release of releases) release();
    },
  };
}
