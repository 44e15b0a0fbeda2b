/*
 * Draws both outline maps in a page and checks the values in their options, the colours on the
 * canvas, the error text, the requests and the names under the pointer. `plan` and `areas` make
 * like-named regions as SVG and as GeoJSON, so one test can run for both types. Maps are updated
 * in place, so each step starts from what the last one left.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isRecord } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { LibraryChart } from '../../core/LibraryChart';
import { setters } from '../../core/server/registry';
import { widgetsOfSize } from '../testWidgets';

const make = widgetsOfSize(400, 300);
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Rooms are 40 wide and 50 apart, so they never touch.
 */
const room = (name: string, x: number) => `<rect name="${name}" x="${x}" width="40" height="40"/>`;
/**
 * Starts with a line break, which XML forbids before its declaration, and holds a break written as
 * two letters. `parse` has to mend both.
 */
const plan = (...names: string[]) =>
  `\n<?xml version="1.0"?><svg xmlns="http://www.w3.org/2000/svg">\\n${names.map((name, at) => room(name, at * 50)).join('')}</svg>`;
/**
 * The feature without a shape and the null at the end must be dropped; the others are triangles
 * side by side.
 */
const areas = (...names: string[]) => ({
  type: 'FeatureCollection',
  features: [
    { type: 'Feature', properties: null, geometry: null },
    ...names.map((name, at) => ({
      type: 'Feature',
      properties: { name },
      geometry: {
        type: 'Polygon',
        coordinates: [
          [
            [at, 0],
            [at + 1, 0],
            [at + 1, 1],
            [at, 0],
          ],
        ],
      },
    })),
    null,
  ],
});

const fields = { dimensions: ['room'], measures: [{ name: 'people', type: 2, aggregate: 'sum' }] };
const replyOf = (...data: unknown[][]) => ({ columns: ['room', 'people'], data });
/**
 * Elsewhere is in no outline, and its value is the largest, so it would show if it reached the
 * scale.
 */
const both = replyOf(['A', 4], ['B', 9], ['Elsewhere', 50]);

const valuesOf = ({ chartOptions }: LibraryChart) =>
  (chartOptions.series as SeriesOption[])[0]!
    .data!.filter(isRecord)
    .map(({ name, value }) => `${name} ${value}`)
    .join();
/** How many different colours the picture has, of those that cover more than a few pixels. */
function coloursOf(widget: LibraryChart): number {
  // Draws what is still waiting, so that the pixels are up to date.
  (widget.drawing as unknown as { getZr(): { flush(): void } }).getZr().flush();
  const canvas = widget.controlEl.el.querySelector('canvas')!;
  const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
  const counts = new Map<number, number>();
  // One 32-bit number holds the four channels of a pixel.
  for (const pixel of new Uint32Array(data.buffer)) counts.set(pixel, (counts.get(pixel) ?? 0) + 1);
  // Zero is a fully transparent pixel. The limit leaves out borders, letters and blurred edges.
  return [...counts].filter(([pixel, count]) => pixel !== 0 && count > 2500).length;
}

test.each([
  ['SvgMap', 'saveSvgPath', plan('A', 'B'), plan('B', 'C', 'D'), '<svg><rect name="A"'],
  ['JsonMap', 'saveJsonPath', areas('A', 'B'), areas('B', 'C', 'D'), '{"type": '],
])(
  '%s draws the outline that its author gives, and values for its regions alone',
  async (type, key, first, next, broken) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const text = (outline: unknown) => (typeof outline === 'string' ? outline : JSON.stringify(outline));
    const map = await make<LibraryChart>(
      type,
      { ...fields, chartConfig: { animation: false, [key]: text(first) } } as never,
      both,
    );
    // Elsewhere stays in the data but has no region to colour, so there are two colours for three
    // rows.
    expect([valuesOf(map), coloursOf(map)]).toEqual(['A 4,B 9,Elsewhere 50', 2]);
    await map.update(null, replyOf(['Elsewhere', 50]));
    // No row matches, so both regions share the colour of those without a value.
    expect([valuesOf(map), coloursOf(map)]).toEqual(['A NaN,B NaN', 1]);
    await map.update({ chartConfig: { [key]: text(next) } } as never, replyOf(['B', 1], ['C', 2], ['D', 3]));
    // A new outline in the same widget: A must be gone, and C and D drawn.
    expect([valuesOf(map), coloursOf(map)]).toEqual(['B 1,C 2,D 3', 3]);
    await map.update({ chartConfig: { [key]: broken } } as never);
    // Cut-off text gives the message of a failed map for both types.
    expect(map.errorContainer.el.textContent).toBe('获取地图失败');
    await map.update({ chartConfig: { animation: false, [key]: text(first) } } as never, both);
    // A good outline after a broken one takes the message away.
    expect([map.errorContainer.el.style.display, coloursOf(map)]).toEqual(['none', 2]);
  },
);

test('an uploaded outline is asked for once, also by its copied link', async () => {
  setters('serverAddress', 'https://bi.example.com/');
  // The body of a response can be read once, so each call gets its own.
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(plan('A', 'B')));
  const map = await make<LibraryChart>(
    'SvgMap',
    { ...fields, chartConfig: { saveSvgPath: 'https://bi.example.com/media/plan.svg' } } as never,
    both,
  );
  await map.update(null, replyOf(['A', 1]));
  // This setting outlives the test, so it's reset before anything can fail.
  setters('serverAddress', undefined);
  // One request for two drawings: the second used the text already read, and the first asked by
  // path alone.
  expect([valuesOf(map), asked.mock.calls.map(([address]) => address)]).toEqual(['A 1,B NaN', ['/media/plan.svg']]);
});

test('a picture shows names under the pointer as long as its author wants them', async () => {
  const named = (showText: boolean) => ({ ...fields, chartConfig: { animation: false, highlight: { showText } } });
  const map = await make<LibraryChart>('SvgMap', named(true) as never, both);
  const { drawing } = map;
  // The map began with names, so this turns them off and on again in a drawing that already has
  // its shapes.
  for (const isNamed of [false, true]) {
    await map.replace(named(isNamed) as never);
    drawing!.dispatchAction({ type: 'highlight', seriesIndex: 0, dataIndex: 0 });
    // The highlight reaches the display list only with a coming frame.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    const drawn = drawing!.getZr().storage.getDisplayList(true) as { style: { text?: string } }[];
    // Names are hidden by default, so the only text can be that of the highlighted region: none or
    // one.
    expect(drawn.filter(({ style }) => style.text)).toHaveLength(Number(isNamed));
    drawing!.dispatchAction({ type: 'downplay', seriesIndex: 0, dataIndex: 0 });
  }
});
