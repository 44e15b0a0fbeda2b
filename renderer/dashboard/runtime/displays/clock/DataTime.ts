/*
 * Shows date, weekday, time and part of day as four text elements in two lines. Rendering builds
 * the elements once and passes a callback to the private start method, which fills them either
 * once with fixed texts or again at each step of a timer. The box is fitted only after that first
 * filling, since its size depends on the texts. The last told time outlives a redraw.
 */
import './clock.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { cssLength } from '../../../../charts/core/frame/cssValues';
import { resolveFontStyleForDom, setFontStyle } from '../../../../charts/core/theme/domStyles';
import { themeManager } from '../../../../charts/core/theme/ThemeManager';
import type { TextStyle } from '../../../../contracts/widget';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { PlainWidget } from '../../PlainWidget';
import { readPeriod, WidgetTimer } from '../../WidgetTimer';
import { type ClockTexts, clockTexts } from './clockText';
import { dataTimeSchema } from './schema';
import { buildDataTimeRenderConfig, type ClockSettings, getDefaultOption } from './settings';

const DELAY_MS = 500;

/**
 * Fixed texts that are null or undefined show as nothing rather than as those words.
 */
const textOf = (text: unknown): string => String(text ?? '');

type TextElements = Record<keyof ClockTexts, ElementWrapper>;

/** Shows the date, the day of the week and the time, or texts that an author has fixed. */
export class DataTime extends PlainWidget {
  /** The time that it told last. It tells it again when it is drawn anew, until the next step of its timer. */
  #told = 0;
  readonly #timer = new WidgetTimer();

  override CLEAR_LOOP = () => this.#timer.stop();

  definition(): void {
    this.describe({
      type: 'DataTime',
      width: '150px',
      height: '150px',
      defaultOption: getDefaultOption(themeManager.tokens),
      jsonConfig: dataTimeSchema,
    });
  }

  render(): void {
    // The theme's tokens are read at each drawing, so a redraw works with the current ones.
    const settings = buildDataTimeRenderConfig(this.option.chartConfig, themeManager.tokens);
    const elements = elementsOf(settings);
    const box = h('div', `${cssPrefix}-clock ${cssPrefix}${this.id}`).css({
      flexDirection: settings.chartBasic.flexDirection,
      alignItems: settings.chartBasic.alignItems,
    });
    this.controlEl.el.replaceChildren(box.children(...arranged(elements, settings)).el);
    this.#start(settings, (texts) => {
      for (const key of Object.keys(texts) as (keyof ClockTexts)[]) {
        const { el } = elements[key];
        // Steps can come more often than a text changes, so an element is written to only when its
        // text differs.
        if (el.textContent !== texts[key]) el.textContent = texts[key];
      }
    });
    // The start method has already shown its first texts by now, so there is something to measure.
    this.resize();
    this.closeLoading();
  }

  /** Texts are as small as their box needs them: cut off they would tell another time. */
  override resize(): void {
    const box = this.controlEl.el.firstElementChild as HTMLElement | null;
    // A resize may come before the first drawing, when there is no box yet.
    if (!box) return;
    // An earlier zoom has to go first, or it would influence the measurements below.
    box.style.zoom = '';
    const { clientWidth, clientHeight, scrollWidth, scrollHeight } = box;
    // A box 150 wide whose content needs 200 gives 0.75. The smaller share of width and height
    // wins, so both fit.
    const share = Math.min(clientWidth / scrollWidth, clientHeight / scrollHeight);
    // Texts are never enlarged. A box without a size gives 0 or NaN, which fails this test and
    // leaves the zoom unset.
    if (share > 0 && share < 1) box.style.zoom = String(share);
  }

  #start(settings: ClockSettings, show: (texts: ClockTexts) => void): void {
    // A timer left from an earlier drawing would overwrite fixed texts.
    this.#timer.stop();
    const { isFreezetime, freezeDate, freezeWeek, freezeTime, freezeSession } = settings.fixedTime;
    if (isFreezetime) {
      const [date, week, time, period] = [freezeDate, freezeWeek, freezeTime, freezeSession].map(textOf);
      show({ date: date!, week: week!, time: time!, period: period! });
      return;
    }
    const tell = (now: number) => {
      this.#told = now;
      show(clockTexts(new Date(now), settings));
    };
    // Zero means that no time has been told yet, and then the present time is taken.
    tell(this.#told || Date.now());
    // All clocks of a page turn over together, and none leaves out a second.
    const delay = readPeriod(settings.chartBasic.delay, DELAY_MS);
    this.#timer.start(delay, tell, 0);
  }
}

/**
 * All four elements are made even if the part of day is hidden, because the callback looks up an
 * element for each text it gets. Time and part of day share one text style.
 */
function elementsOf({ date, week, time }: ClockSettings): TextElements {
  const text = (name: string, style: TextStyle) => {
    const element = h('span', `${cssPrefix}-clock_${name}`).css(resolveFontStyleForDom(style));
    setFontStyle(element.el, style.fontStyle);
    return element;
  };
  return {
    date: text('date', date.dateTextStyle).css('marginRight', cssLength(date.rightPadding)),
    week: text('week', week.weekTextStyle).css('marginLeft', cssLength(week.leftPadding)),
    time: text('time', time.timeTextStyle),
    period: text('period', time.timeTextStyle).is_show(time.timePeriods__isShow),
  };
}

/** The date and the time, with what stands beside each. */
function arranged({ date, week, time, period }: TextElements, settings: ClockSettings): ElementWrapper[] {
  // The weekday comes before the date for 'dateFirst', at the end of the second line for
  // 'timeLast', and after the date for any other value.
  const { weekPosition } = settings.week;
  // Any value but 'last', a missing one included, puts the part of day before the time.
  const times = settings.time.timePeriods__position === 'last' ? [time, period] : [period, time];
  return [
    h('div', `${cssPrefix}-clock_line`).children(
      ...(weekPosition === 'dateFirst' ? [week, date] : weekPosition === 'timeLast' ? [date] : [date, week]),
    ),
    h('div', `${cssPrefix}-clock_line`).children(...times, ...(weekPosition === 'timeLast' ? [week] : [])),
  ];
}
