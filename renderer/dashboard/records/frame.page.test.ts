/*
 * Draws a widget from a container in an older form, opens its settings as a panel would, stores
 * them and draws the result again. A case runs twice over the same record: first one setting is
 * stored with the value it opened with, which must leave the looks as they were, then with a new
 * value, which must show. Looks are read as computed styles, so what counts is the drawing and not
 * the form of the stored record.
 */
import { afterEach, expect, test } from 'vitest';
import { defaultContainerConfig } from '../../charts/core/definition/defaults';
import type { LMChart } from '../../charts/core/LMChart';
import { ChartFactory } from '../../charts/types/ChartFactory';
import type { ChartOptionV2, WidgetRecord } from '../../contracts/widget';
import type { PlainRecord } from '../../kernel/records';
import { settingsIn } from './schema/Edits';
import { openSettings } from './schema/open';

const drawn: LMChart[] = [];
// Taking the widgets out of the list while destroying them keeps a later test from destroying them
// again.
afterEach(() => {
  for (const widget of drawn.splice(0)) widget.destroy();
  document.body.replaceChildren();
});

const chartOf = (container: PlainRecord) =>
  ({
    version: 2,
    id: 'a',
    type: 'Label',
    dimensions: [],
    measures: [],
    interactions: {},
    container,
  }) as never as ChartOptionV2;

/** The frame and its title as they are seen. */
function looksOf(chart: ChartOptionV2) {
  // The holder has to be in the document, because a detached element has no computed styles to
  // read.
  const holder = document.createElement('div');
  document.body.append(holder);
  const widget = new ChartFactory().createChart('Label', holder, chart as WidgetRecord)!;
  drawn.push(widget);
  widget.ensureRuntimeInit();
  // The object from getComputedStyle is live, so its values are copied out as texts that can still
  // be compared after another drawing.
  const look = (element: HTMLElement) => {
    const {
      backgroundColor,
      backgroundImage,
      backgroundSize,
      border,
      borderRadius,
      boxShadow,
      padding,
      font,
      color,
      height,
    } = getComputedStyle(element);
    return {
      backgroundColor,
      backgroundImage,
      backgroundSize,
      border,
      borderRadius,
      boxShadow,
      padding,
      font,
      color,
      height,
    };
  };
  const title = widget.titleContainer.titleEl.el.el;
  // Only the title is compared by height; that of the frame is blanked.
  return { frame: { ...look(widget.rootEl.el), height: '' }, title: { ...look(title), text: title.textContent } };
}

/**
 * Written as browsers report computed colours, so one text serves as both input and expectation.
 */
const [green, red] = ['rgb(0, 255, 0)', 'rgb(255, 0, 0)'];
/**
 * A case with a title of its own replaces this one whole, unless it spreads it in again.
 */
const title = { show: true, text: 'A' };
type Looks = ReturnType<typeof looksOf>;
type Case = [string, PlainRecord, path: string, value: unknown, read: (looks: Looks) => unknown, expected: unknown];
// For the shadow as CSS, the panel opens with 1px, 2px, 3px, 4px and green. Only the blur becomes
// 9px, and the browser reports the stored text with its colour in front: green 1px 2px 9px 4px.
test.each<Case>([
  [
    'a ground as CSS',
    { style: { background: green } },
    'style.backgroundColor',
    red,
    ({ frame }) => frame.backgroundColor,
    red,
  ],
  [
    'no ground',
    { style: { background: 'none' } },
    'style.backgroundColor',
    red,
    ({ frame }) => frame.backgroundColor,
    red,
  ],
  [
    'a ground that is switched on',
    { style: { background: { show: true, value: green } } },
    'style.backgroundColor',
    red,
    ({ frame }) => frame.backgroundColor,
    red,
  ],
  [
    'a picture as CSS',
    { style: { background: 'url("data:,")' } },
    'style.backgroundImage',
    '',
    ({ frame }) => frame.backgroundImage,
    'none',
  ],
  ...[{}, { backgroundSize: 2 }, { backgroundSize: '3' }].map(
    (size): Case => [
      `a picture with the size ${JSON.stringify(size)}`,
      { style: { backgroundImage: 'data:,', ...size } },
      'style.backgroundSize',
      'contain',
      ({ frame }) => frame.backgroundSize,
      'contain',
    ],
  ),
  [
    'corners of their own',
    { style: { customRadius: { useVal: true, enable: { topLeft: 4 } }, borderRadius: 9 } },
    'style.borderRadius',
    { topLeft: 7 },
    ({ frame }) => frame.borderRadius,
    '7px 0px 0px',
  ],
  [
    'a shadow as CSS',
    { style: { boxShadow: '1px 2px 3px 4px rgb(0, 255, 0)' } },
    'style.boxShadowBlur',
    '9px',
    ({ frame }) => frame.boxShadow,
    `${green} 1px 2px 9px 4px`,
  ],
  [
    'a shadow with measures beside it',
    { style: { boxShadow: true, boxShadowBlur: 3, boxShadowColor: green } },
    'style.boxShadow',
    false,
    ({ frame }) => frame.boxShadow,
    'none',
  ],
  [
    'a line without a width',
    { style: { borderStyle: 'solid' } },
    'style.borderWidth',
    '1px',
    ({ frame }) => frame.border.split(' ')[0],
    '1px',
  ],
  [
    'a font beside the one of today',
    { titleStyle: { fontSize: 20, color: green, textStyle: { fontSize: 9 } } },
    'titleStyle.textStyle',
    { fontSize: 30 },
    (looks) => looks.title.font.includes('30px'),
    true,
  ],
  [
    'a colour of old',
    { titleStyle: { fontColor: green } },
    'titleStyle.textStyle',
    { color: red },
    (looks) => looks.title.color,
    red,
  ],
  [
    'a height beside the text',
    { title: { ...title, titleHeight: 50 }, titleStyle: { height: 20 } },
    'titleStyle.height',
    '60px',
    (looks) => looks.title.height,
    '60px',
  ],
  [
    'a text with looks',
    { title: { show: true, richText: '<b>B</b>' } },
    'title.text',
    'C',
    (looks) => looks.title.text,
    'C',
  ],
  ['a text below its switch', { title: { show: { text: 'B' } } }, 'title.text', 'C', (looks) => looks.title.text, 'C'],
])('%s is shown as it is drawn, and can be changed', (_, own, path, value, read, expected) => {
  const chart = chartOf({ title, ...own });
  const before = looksOf(chart);
  // Opened afresh for both halves, since each changes its item in place.
  const open = () => {
    const settings = openSettings(defaultContainerConfig(), chart, 'container');
    const [section, key] = path.split('.');
    // The section is picked first, because keys such as backgroundColor occur in more than one.
    const item = settingsIn(settings.items.filter((one) => one.key === section)).find((one) => one.key === key)!;
    return { ...settings, item };
  };
  const same = open();
  // Marking the item as own without touching its value stores what the panel shows, so a value
  // that was read wrongly would alter the looks here.
  same.item.isOwn = true;
  const kept = looksOf(same.store(chart));
  expect({ ...kept, title: { ...kept.title, font: '' } }).toEqual({ ...before, title: { ...before.title, font: '' } });
  const changed = open();
  Object.assign(changed.item, { default: value, isOwn: true });
  expect(read(looksOf(changed.store(chart)))).toEqual(expected);
});
