/*
 * Supplies the form for the style of a warning and the words that describe such a style. CONTROLS
 * pairs each setting with its control and its first value; askStyle makes rows of it, and
 * shownStyle searches the same choices for the name of a stored value. Both read the style through
 * styleSettings, so form and description start from the same values.
 */
import { displayText } from '../../../../widgets/base/texts';
import { border_style, centerVertically, fontSizem, horizontally } from '../../../grid/designer/choices';
import type { Control, Row } from '../../contracts';
import { numberRows } from '../../formats/rows';
import { STYLE_LABELS, type StyleSettings, styleSettings, styleText, type WarningStyle } from '../../formats/styleText';
import { openSettings } from '../../settings';

/** What a warning changes: each setting is switched on by itself. */

const number: Control = { kind: 'number', min: 0 };
/**
 * Plain controls like this one are shared by several settings, so a change here reaches all of
 * them.
 */
const text: Control = { kind: 'text' };
const colour: Control = { kind: 'colour' };
const flag: Control = { kind: 'switch' };
const select = (options: readonly { name: string; value: string | number }[]): Control => ({
  kind: 'select',
  options: () => options,
});
/**
 * Borrows a control from the rows for number formats. The key must exist there, or loading this
 * module throws.
 */
const ofNumbers = (name: string): Control => numberRows.find(({ key }) => key === name)!.control;

/**
 * The mapped type asks for an entry for every key, optional ones included, so a new setting
 * doesn't compile until it is added. The order here is also the order of the rows.
 */
const CONTROLS: { [Key in keyof StyleSettings]-?: [control: Control, first: unknown] } = {
  height: [number, ''],
  width: [number, ''],
  border_style: [select(border_style), 'thin'],
  border_color: [colour, '#000000'],
  bgcolor: [colour, '#000000'],
  align: [select(horizontally), 'left'],
  valign: [select(centerVertically), 'middle'],
  color: [colour, '#000000'],
  size: [select(fontSizem), 12],
  bold: [flag, true],
  italic: [flag, true],
  underline: [flag, true],
  indent: [number, ''],
  quantile: [ofNumbers('quantile'), 0],
  replaceNullText: [text, ''],
  multiplying: [ofNumbers('multiplying'), 0],
  decimal: [ofNumbers('decimal'), 0],
  addPreText: [text, ''],
  addNextText: [text, ''],
};

/**
 * These are hidden for cells that don't hold numbers.
 */
const OF_NUMBERS: readonly string[] = ['quantile', 'multiplying', 'decimal'];

/** The style in the language of the page, with the names of what was chosen. */
export const shownStyle = (style: WarningStyle | undefined): string =>
  styleText(
    styleSettings(style),
    (key, value) => {
      const [control] = CONTROLS[key];
      const choices = control.kind === 'select' ? control.options(value) : [];
      // Compared as text, so a size of 12 also finds "12". A value without a matching choice is
      // shown as it is.
      const chosen = choices.find((choice) => String(choice.value) === String(value));
      return chosen ? displayText(chosen.name) : value;
    },
    displayText,
  );

/**
 * Gives undefined both when the dialog is dismissed and when nothing was changed, so the caller
 * needs only one test.
 */
export async function askStyle(style: WarningStyle | undefined, isNumber: boolean): Promise<StyleSettings | undefined> {
  const rows = Object.entries(CONTROLS).map(
    ([key, [control, first]]): Row<StyleSettings> => ({
      ...{ key: key as keyof StyleSettings, label: STYLE_LABELS[key as keyof StyleSettings], control, first },
      ...(!isNumber && OF_NUMBERS.includes(key) && { shown: () => false }),
    }),
  );
  const answer = await openSettings({ title: '样式设置', width: 760, isWide: true, rows }, styleSettings(style));
  // Returns all the settings, not just the changed ones, because the caller replaces the whole
  // style.
  return answer && Object.keys(answer.changed).length > 0 ? answer.value : undefined;
}
