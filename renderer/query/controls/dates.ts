/*
 * Turns date parameters into controls whose values are texts in the pattern of the parameter. That
 * pattern also gives the precision, which selects the level of the picker. A phone gets wheels,
 * other screens get calendar pickers. A range is one widget except on a phone or for years, where
 * two fields share the pair last shown and a change in either sends the whole pair to choose.
 */
import type { QueryParam } from '../../contracts/query';
import { endOf, formatDate, readDate } from '../../kernel/dates';
import { h } from '../../widgets/base/h';
import { CLOSE_SVG, icon } from '../../widgets/base/icons';
import { displayText } from '../../widgets/base/texts';
import { parseDate } from '../../widgets/dates/dateText';
import { LmDatePicker } from '../../widgets/dates/LmDatePicker';
import { LmMobileDatePicker } from '../../widgets/dates/LmMobileDatePicker';
import { LmRangePicker } from '../../widgets/dates/LmRangePicker';
import type { Range } from '../form/values';
import { patternOf, precisionOf } from '../records';
import type { Control, CreateControl } from './control';

const LIMITED = 2;

/** The dates that can be chosen. The last one counts as a whole. */
function boundsOf(param: QueryParam): { min: Date | null; max: Date | null } {
  // Any other type leaves both ends open, even if the parameter holds dates.
  if (Number(param.dateRangeType) !== LIMITED) return { min: null, max: null };
  const pattern = patternOf(param);
  const max = parseDate(param.dateEndValue, pattern);
  // The precision with which the end was written goes before that of the pattern, and decides how
  // far endOf carries the last date.
  const precision = readDate(param.dateEndValue)?.precision ?? precisionOf(pattern);
  return { min: parseDate(param.dateStartValue, pattern), max: max && endOf(max, precision) };
}

/**
 * Day and time share the level 'date' and differ by the format. The wheels ask for time before
 * they look here.
 */
const LEVELS = { year: 'year', month: 'month', day: 'date', time: 'date' } as const;

const settingsOf = (param: QueryParam) => ({
  picker: LEVELS[precisionOf(patternOf(param))],
  format: patternOf(param),
  allowClear: true,
  ...boundsOf(param),
});

/** One date, whose value is its text. */
type DateField = Omit<Control, 'show'> & { setValue(text: string): void };

const showDate = (field: DateField): Control => ({
  show: ({ value }) => field.setValue(String(value)),
  focus: () => field.focus(),
  destroy: () => field.destroy(),
});

export const createDate: CreateControl = (place, { param }, { choose, isPhone }) =>
  showDate(
    isPhone
      ? wheels(place, param, choose)
      : new LmDatePicker(place, { ...settingsOf(param), onChange: (_date, text) => choose(text) }),
  );

export const createDateRange: CreateControl = (place, { param }, { choose, isPhone }) => {
  // The picker is taken out of the settings so that the check below rules out 'year' for the range
  // widget.
  const { picker, ...settings } = settingsOf(param);
  if (!isPhone && picker !== 'year') {
    const range = new LmRangePicker(place, { ...settings, picker, onChange: (_dates, texts) => choose(texts) });
    return {
      show: ({ value }) => range.setValue(value as Range),
      focus: () => range.focus(),
      destroy: () => range.destroy(),
    };
  }
  // Two fields, of which the reader may fill the later end first.
  const box = h('div', 'lmparams-range');
  place.append(box.el);
  // Changes in show alone. After a start is picked, the end field combines its text with that
  // start only once the form has shown the new pair.
  let shown: Range = ['', ''];
  const change = (range: Range) => {
    // An end without a date leaves the order as it is. With both set, a start of 10 May and an end
    // of 3 May go out as 3 May, 10 May.
    const [start, end] = range.map((text) => parseDate(text, patternOf(param)));
    choose(start && end && start > end ? range.toReversed() : range);
  };
  const field = (choice: (text: string) => Range, isEnd: boolean): DateField =>
    isPhone
      ? wheels(box.el, param, (text) => change(choice(text)), isEnd)
      : new LmDatePicker(box.el, { ...settings, picker, onChange: (_date, text) => change(choice(text)) });
  const start = field((text) => [text, shown[1]], false);
  // Added between the two fields, so that it stands between them.
  box.child(h('span').innerText('-'));
  const end = field((text) => [shown[0], text], true);
  return {
    show({ value }) {
      shown = value as Range;
      start.setValue(shown[0]);
      end.setValue(shown[1]);
    },
    focus: () => start.focus(),
    destroy() {
      start.destroy();
      end.destroy();
      box.el.remove();
    },
  };
};

/** The wheels of a touch screen, with a cross that takes the date back. */
function wheels(place: HTMLElement, param: QueryParam, choose: (text: string) => void, isEnd = false): DateField {
  const pattern = patternOf(param);
  const precision = precisionOf(pattern);
  const text = (date: Date) => formatDate(date, pattern);
  const box = h('div', 'lmparams-date');
  place.append(box.el);
  const picker = new LmMobileDatePicker(box.el, {
    ...boundsOf(param),
    precision: precision === 'time' ? 'datetime' : LEVELS[precision],
    title: param.name,
    formatDisplay: text,
    // The wheels know no seconds: the last minute counts as a whole.
    onChange: (date) => choose(text(new Date(date.setSeconds(isEnd ? 59 : 0)))),
  });
  const clear = h('button', 'lmparams-date_clear').attr({ type: 'button', 'aria-label': displayText('删除') });
  box.child(clear.child(icon(CLOSE_SVG)).on('click', () => choose('')));
  return {
    setValue(value) {
      picker.setValue(parseDate(value, pattern));
      // Goes by the text and not by the parsed date, so that a text that gives no date can still
      // be taken back.
      clear.is_show(value);
    },
    focus: () => picker.focus(),
    // The cross lies in the box but outside the picker, so the box has to go as well.
    destroy() {
      picker.destroy();
      box.el.remove();
    },
  };
}
