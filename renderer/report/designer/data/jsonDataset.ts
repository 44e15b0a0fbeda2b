/*
 * Lets the author type a dataset as JSON text in a settings dialog and turns the answer into a
 * dataset entry. The text travels through the form as it was typed; `refuse` checks name and
 * records, and the records are parsed once more for the result. The caller gets a new entry and
 * has to store it.
 */
import type { ReportDatasetEntry } from '../../../contracts/sheet';
import { readRecords } from '../../../kernel/jsonRecords';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import type { Row } from '../contracts';
import { isTaken, Kind } from '../engine/sources';
import { openSettings } from '../settings';

interface JsonDataset {
  name: string;
  text: string;
}

const NOT_RECORDS = '请输入一组记录，例如 [{"城市": "上海", "金额": 100}]';

/** Checked when the author leaves it: half a text is never right. */
function recordsField(value: unknown, change: (text: string) => void) {
  const area = h('textarea', 'lm-report-settings-text lm-field').attr({ rows: 12, spellcheck: 'false' });
  area.el.setAttribute('aria-label', displayText('数据'));
  const note = h('p', 'lm-report-settings-note').attr('role', 'status');
  area.val(String(value ?? ''));
  area.on('input', () => change(area.val()));
  // Blank text gets no note on leaving the field; `refuse` still puts it through `readRecords`.
  area.on('blur', () => note.innerText(readRecords(area.val()) || !area.val().trim() ? '' : displayText(NOT_RECORDS)));
  return h('div', 'lm-report-settings-wide').children(area, note);
}

const rows: Row<JsonDataset>[] = [
  { key: 'name', label: '名称', control: { kind: 'text' } },
  { key: 'text', label: '数据', control: { kind: 'own', create: recordsField } },
];

/** Asks for a dataset whose rows the author types himself. */
export async function askJsonDataset(
  datasets: readonly ReportDatasetEntry[],
  edited?: ReportDatasetEntry,
): Promise<ReportDatasetEntry | undefined> {
  // Compared by identity, so `edited` must be the very object in `datasets`. A copy would leave
  // the entry among the others, and its own name would count as taken.
  const others = datasets.filter((entry) => entry !== edited);
  // An edited entry without rows opens as "[]", a new one as blank text.
  const text = edited ? JSON.stringify(edited.response_data ?? [], null, 2) : '';
  const answer = await openSettings<JsonDataset>(
    {
      title: 'JSON 数据',
      width: 640,
      rows,
      // A returned text is the reason for refusal, undefined accepts. The name is trimmed here as
      // in the result, so " a " clashes with "a".
      refuse({ name, text: written }) {
        if (!name.trim()) return '请输入名称';
        if (isTaken(name.trim(), others)) return '已有同名的数据集';
        return readRecords(written) ? undefined : NOT_RECORDS;
      },
    },
    { name: edited?.name ?? '', text },
  );
  if (!answer) return undefined;
  const { name, text: written } = answer.value;
  // The spread keeps the other members of an edited entry, so it must stand before the three that
  // are replaced.
  return { ...edited, name: name.trim(), type: Kind.Json, response_data: readRecords(written) };
}
