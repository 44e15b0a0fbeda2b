import { Tooltip } from 'antd';
import { isRecord } from '../../../kernel/records';

/** What a run or a step has to say: the `msg` of a JSON text, or the text itself. */
export function noteText(note: unknown): string {
  if (typeof note !== 'string' || !note) return '';
  try {
    const value: unknown = JSON.parse(note);
    if (!isRecord(value)) return note;
    const { msg } = value;
    if (msg === undefined || msg === null) return '';
    return typeof msg === 'string' ? msg : JSON.stringify(msg);
  } catch {
    return note;
  }
}

/** One line, with the whole text when the pointer rests on it. */
export function NoteTooltip({ value }: { value: unknown }) {
  const text = noteText(value);
  if (!text) return null;
  return (
    <Tooltip placement="topLeft" title={text}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only keeps the row beneath from being opened */}
      <span className="yqt-run-note" onClick={(event) => event.stopPropagation()}>
        {text}
      </span>
    </Tooltip>
  );
}
