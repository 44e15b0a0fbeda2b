import type { WidgetRecord } from '../../../../contracts/widget';

/** Of a title above a control, which is itself hardly higher. */
const TITLE_HEIGHT = '18px';
const LETTER_WIDTH = 7;
const SIGN_WIDTH = 13;
const GAP = 8;

/** As wide as the text needs at the size of a control's title. */
function textWidth(text: string): number {
  const widths = Array.from(text, (letter) => (letter.charCodeAt(0) > 255 ? SIGN_WIDTH : LETTER_WIDTH));
  return widths.reduce((sum, width) => sum + width, GAP);
}

/** Gives the title of a control no more room than it needs, where its author has said nothing about that. */
export function withCompactTitle(record: WidgetRecord): WidgetRecord {
  const { title, titleStyle } = record.container ?? {};
  if (!title) return record;
  if (!titleStyle?.height) title.titleHeight ??= TITLE_HEIGHT;
  if (title.labelPosition === 'left') title.titleWidth ??= `${textWidth(String(title.text || title.content || ''))}px`;
  return record;
}
