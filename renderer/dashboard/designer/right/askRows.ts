/*
 * Asks in a modal for the name and rows of a dataset, the rows as JSON text, and checks both on
 * confirming. askRows gives a promise that holds the checked input, or undefined if the modal
 * closes without it.
 */
import { readRecords } from '../../../kernel/jsonRecords';
import type { PlainRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmInput } from '../../../widgets/input/LmInput';
import { LmModal } from '../../../widgets/modal/LmModal';
import { say } from '../texts';

interface Rows {
  name: string;
  rows: PlainRecord[];
}

/**
 * null needs its own test because its typeof is "object": {"a": 1, "b": null} is flat, {"a": [1]}
 * is not.
 */
const isFlat = (row: PlainRecord) => Object.values(row).every((value) => typeof value !== 'object' || value === null);

/** The rows in a text; nothing where it isn't a list of flat records. */
export function readRows(text: string): PlainRecord[] | undefined {
  const rows = readRecords(text);
  // An empty list passes, since every is true for it, so a dataset may have no rows.
  return rows?.every(isFlat) ? rows : undefined;
}

/** Asks for a dataset whose rows the author types himself. Nothing when he thinks better of it. */
export function askRows({ name, rows }: Partial<Rows>, taken: readonly string[]): Promise<Rows | undefined> {
  const title = h('div', 'lmchart-rows_name');
  const field = new LmInput(title.el, { value: name, label: displayText('名称'), placeholder: displayText('名称') });
  const area = h('textarea', 'lmchart-rows_text lm-field').attr({ rows: 14, spellcheck: 'false' });
  area.attr('aria-label', say('数据')).val(rows ? JSON.stringify(rows, null, 2) : '');
  const note = h('p', 'lmchart-rows_note').attr('role', 'status');
  const content = h('div', 'lmchart-rows').children(title, area, note);
  return new Promise((resolve) => {
    const modal = new LmModal({
      title: say('JSON数据集'),
      width: 600,
      content: content.el,
      centered: true,
      maskClosable: false,
      onOk() {
        const own = field.getValue().trim();
        const read = readRows(area.val());
        // Reports the first problem found: a missing name, then a taken one, then unreadable rows.
        // An empty text means that all is well.
        const problem = !own
          ? '请输入名称'
          : taken.includes(own)
            ? '已有同名的数据集'
            : read
              ? ''
              : '请输入一组记录，例如 [{"城市": "上海", "金额": 100}]';
        note.innerText(problem && say(problem));
        if (problem) return false;
        // Comes before afterClose, whose undefined then changes nothing.
        resolve({ name: own, rows: read! });
        return undefined;
      },
      afterClose() {
        resolve(undefined);
        field.destroy();
        modal.destroy();
      },
      open: true,
    });
  });
}
