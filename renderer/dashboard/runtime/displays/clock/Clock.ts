/*
 * Draws an analogue clock as one SVG and then only turns its hands. Rendering merges the settings,
 * builds face, hands and pin, and puts them into the control element. After that a timer calls the
 * same turning function that set the first position, which also keeps the spoken label up to date.
 * All shapes are laid out around the origin, so a hand needs nothing but a rotation.
 */
import './clock.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { resolveColorForDom } from '../../../../charts/core/theme/domStyles';
import { isRecord, mergeRecords, type PlainRecord } from '../../../../kernel/records';
import { makeSVG } from '../../../../platform/output/watermarkTile';
import { PlainWidget } from '../../PlainWidget';
import { WidgetTimer } from '../../WidgetTimer';
import { clockSchema } from './schema';

const SECOND_MS = 1000;
/** The dial lies in a square of this half width; saved sizes are in percent of it. */
const RADIUS = 100;

/** How an author finds it. */
const DEFAULTS = {
  borderStyle: { width: 3, backgroundColor: 'transparent' },
  textStyle: { show: true, fontSize: 13 },
  seriesZero: { show: true, size: 5 },
  HPointer: { show: true, width: 6, length: 50 },
  MPointer: { show: true, width: 4, length: 72 },
  SPointer: { show: true, width: 2, length: 82 },
};

type Part = PlainRecord & { show?: boolean };
type Dial = Record<keyof typeof DEFAULTS, Part>;

/** The angles of the hands, in degrees. */
export function anglesOf(now: Date): readonly [hour: number, minute: number, second: number] {
  // At 15:20:30 the hour hand stands at 3 * 30 + 10 = 100 degrees, the minute hand at 120 + 3 =
  // 123 and the second hand at 180. Seconds don't move the hour hand, so it advances half a degree
  // a minute.
  const [hours, minutes, seconds] = [now.getHours(), now.getMinutes(), now.getSeconds()];
  return [(hours % 12) * 30 + minutes / 2, minutes * 6 + seconds / 10, seconds * 6];
}

/** A clock with hands. */
export class Clock extends PlainWidget {
  readonly #timer = new WidgetTimer();

  override CLEAR_LOOP = () => this.#timer.stop();

  definition(): void {
    this.describe({
      type: 'Clock',
      width: '200px',
      height: '200px',
      jsonConfig: clockSchema,
    });
  }

  render(): void {
    const { chartConfig } = this.option;
    // The defaults are the base, the extensions are merged in next and the chart config last;
    // whatever is no record is skipped.
    const dial = [chartConfig.extensions, chartConfig].filter(isRecord).reduce(mergeRecords, DEFAULTS) as Dial;
    // The view reaches 6 units beyond the radius of 100, since half of the rim's stroke lies
    // outside the circle. A rim up to 12 wide fits uncut.
    const svg = makeSVG('svg', { class: `${cssPrefix}-dial`, viewBox: '-106 -106 212 212', role: 'img' });
    svg.append(...faceOf(dial));
    // A hidden hand stays as undefined in this list, because turn matches hands to angles by their
    // place.
    const hands = [dial.HPointer, dial.MPointer, dial.SPointer].map((hand, place) =>
      handOf(hand, place === 2 ? 'var(--lm-primary-color)' : 'var(--lm-text-color-primary)'),
    );
    // SVG paints in document order: the second hand lies over the other hands, and the pin covers
    // the point where they cross.
    svg.append(...hands.filter((hand) => hand !== undefined), ...pinOf(dial.seriesZero));
    this.controlEl.el.replaceChildren(svg);
    const turn = (now: number) => {
      const date = new Date(now);
      svg.setAttribute('aria-label', date.toLocaleTimeString());
      for (const [place, angle] of anglesOf(date).entries())
        hands[place]?.setAttribute('transform', `rotate(${angle})`);
    };
    // Without a transform all hands would point to twelve.
    turn(Date.now());
    this.#timer.start(SECOND_MS, turn, 0);
    this.closeLoading();
  }
}

const colourOf = (colour: unknown, fallback: string): string => resolveColorForDom(colour) || fallback;

function faceOf({ borderStyle, textStyle }: Dial): SVGElement[] {
  const rim = makeSVG('circle', {
    r: RADIUS,
    'stroke-width': Number(borderStyle.width) || 0,
    stroke: colourOf(borderStyle.color, 'var(--lm-clock-border-color)'),
    fill: colourOf(borderStyle.backgroundColor, 'none'),
  });
  if (textStyle.show === false) return [rim];
  const fontSize = Number(textStyle.fontSize) || DEFAULTS.textStyle.fontSize;
  // With the default font size of 13 the numbers are centred 100 - 6 - 13 = 81 from the middle.
  // Larger digits move inwards to stay clear of the rim.
  const distance = RADIUS - 6 - fontSize;
  const numbers = Array.from({ length: 12 }, (_, place) => {
    // Place 2 holds the number 3: its angle is a quarter turn, which gives x = 81 and y = 0. The
    // cosine is negated because y grows downwards in SVG.
    const angle = ((place + 1) * Math.PI) / 6;
    const number = makeSVG('text', {
      x: Math.sin(angle) * distance,
      y: -Math.cos(angle) * distance,
      'font-size': fontSize,
      'text-anchor': 'middle',
      'dominant-baseline': 'central',
      fill: colourOf(textStyle.color, 'var(--lm-text-color-primary)'),
    });
    number.textContent = String(place + 1);
    return number;
  });
  return [rim, ...numbers];
}

/**
 * An unturned hand points up to twelve, with a tail of 10 units below the centre. Without a usable
 * length only the tail remains.
 */
const handOf = ({ show, width, length, color }: Part, fallback: string): SVGElement | undefined =>
  show === false
    ? undefined
    : makeSVG('line', {
        y1: 10,
        y2: -(Number(length) || 0),
        'stroke-width': Number(width) || 1,
        'stroke-linecap': 'round',
        stroke: colourOf(color, fallback),
      });

const pinOf = ({ show, size, color }: Part): SVGElement[] =>
  show === false ? [] : [makeSVG('circle', { r: Number(size) || 0, fill: colourOf(color, 'var(--lm-primary-color)') })];
