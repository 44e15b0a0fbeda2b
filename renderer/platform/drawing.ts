/** The chart-drawing library behind one face: instances, themes and the option records that engines write. */
import './axisMarks';
import './textCache';
import './thinLines';
import * as echarts from 'echarts';
import type { ChartOption } from '../contracts/chartOption';
import { isRecord } from '../kernel/records';
import { limitBarLabels, withoutLostNames } from './lostNames';
import { limitPictures } from './pictureBars';
import { safeOption, safeTheme } from './safeOption';

// By then the library knows where bars end, and how large their pictures are.
echarts.registerLayout(echarts.PRIORITY.VISUAL.POST_CHART_LAYOUT, limitPictures as never);
echarts.registerLayout(echarts.PRIORITY.VISUAL.POST_CHART_LAYOUT, limitBarLabels as never);

/** The library itself, for the scripts of pages. */
export const drawingLibrary = echarts;

export type {
  AxisOption,
  ChartOption,
  ItemStyleOption,
  LabelOption,
  LegendOption,
  SeriesOption,
  StyleOption,
  TooltipOption,
} from '../contracts/chartOption';

type Instance = ReturnType<typeof echarts.init>;

/** One drawing on one element. */
export interface Drawing extends Omit<Instance, 'setOption' | 'getOption' | 'showLoading'> {
  setOption(option: ChartOption, settings?: boolean | { notMerge?: boolean; lazyUpdate?: boolean }): void;
  getOption(): ChartOption;
}

export type DrawingTheme = string | Record<string, unknown>;

export function createDrawing(element: HTMLElement, theme: DrawingTheme): Drawing {
  // An element holds one drawing; a second one over it would draw into the same canvas.
  echarts.getInstanceByDom(element)?.dispose();
  const safe = (given: DrawingTheme) => (typeof given === 'string' ? given : safeTheme(given));
  const settings = { devicePixelRatio: finenessOf(element) };
  const drawing = echarts.init(element, safe(theme), settings) as unknown as Drawing;
  const { setOption, setTheme } = drawing;
  drawing.setOption = (option, how) => setOption.call(drawing, forFingers(safeOption(withoutLostNames(option))), how);
  drawing.setTheme = (given, how) => setTheme.call(drawing, safe(given), how);
  const dispose = drawing.dispose.bind(drawing);
  drawing.dispose = () => {
    const canvases = [...element.querySelectorAll('canvas')];
    // What is painted in several pictures would go on with the next one, in a drawing that is gone.
    if (!drawing.isDisposed()) Object.assign(drawing.getZr().painter, { _redrawId: Number.NaN });
    dispose();
    releaseSolids(canvases);
  };
  return drawing;
}

/** A finger scrolls the page, also over a map, and doesn't carry that out of sight. Two fingers still enlarge it. */
function forFingers(option: ChartOption): ChartOption {
  if (!window.matchMedia('(pointer: coarse)').matches) return option;
  const held = (part: unknown) => (isRecord(part) && part.roam === true ? { ...part, roam: 'scale' } : part);
  const parts = ['geo', 'series'].flatMap((name) => {
    const given = option[name];
    return given ? [[name, Array.isArray(given) ? given.map(held) : held(given)]] : [];
  });
  return { ...option, ...Object.fromEntries(parts) };
}

/** From here on, copying the points takes about as long as drawing them. */
const MANY_POINTS = 500;

/**
 * Draws an option in the place of the last one. Of series with many points, the drawing takes the points themselves and
 * no copies: they belong to it from then on.
 */
export function drawOption(drawing: Drawing, option: ChartOption): void {
  for (const { data = [] } of [option.series ?? []].flat()) {
    // What the library marks so is no record to it that it would have to copy.
    if (data.length >= MANY_POINTS) Object.defineProperty(data, '__ec_primitive__', { value: true });
  }
  drawing.setOption(option, true);
}

/**
 * Does several steps without painting after each: the next frame paints what comes of them, as it does in any case. It
 * halves the time of a page with many charts.
 */
export function paintOnce(drawing: Drawing, steps: () => void): void {
  const surface = drawing.getZr() as { flush?(): void };
  surface.flush = () => {};
  try {
    steps();
  } finally {
    delete surface.flush; // that of all surfaces is back
  }
}

/**
 * Empties a drawing, which goes on in another theme. A new one in its place for each step of a dragged colour would leave so
 * much behind that the page halts to clear it away.
 */
export function beginAnew(drawing: Drawing, theme: DrawingTheme): void {
  paintOnce(drawing, () => {
    drawing.clear();
    drawing.setTheme(theme);
  });
}

const FINEST = 4;

/** How many points of the screen show one pixel of an element: more than usual in a canvas that is shown larger. */
function finenessOf(element: HTMLElement): number {
  const scale = element.getBoundingClientRect().width / element.offsetWidth || 1;
  return Math.min(window.devicePixelRatio * Math.max(scale, 1), FINEST);
}

interface Layer {
  dpr: number;
  ctx: { dpr: number };
  resize(width: number, height: number): void;
}

interface Painter {
  dpr: number;
  eachBuiltinLayer(visit: (layer: Layer) => void): void;
  refresh(how: { paintAll: boolean }): void;
}

/** Draws as finely as the drawing is shown now: one that was scaled since is blurred. */
export const sharpenDrawing = (drawing: Drawing): void => drawAs(drawing, finenessOf(drawing.getDom()));

/** Draws with so many points for each pixel, for a picture of it. Returns the function that ends that. */
function drawWith(drawing: Drawing, fineness: number): () => void {
  drawAs(drawing, fineness);
  return () => {
    if (!drawing.isDisposed()) sharpenDrawing(drawing);
  };
}

function drawAs(drawing: Drawing, fineness: number): void {
  const { painter } = drawing.getZr() as unknown as { painter: Painter };
  if (Math.abs(painter.dpr - fineness) < 0.01) return;
  painter.dpr = fineness;
  painter.eachBuiltinLayer((layer) => {
    layer.dpr = fineness;
    layer.ctx.dpr = fineness;
    layer.resize(drawing.getWidth(), drawing.getHeight());
  });
  painter.refresh({ paintAll: true });
}

/** Frames without any change: word clouds come word by word. */
const QUIET_FRAMES = 5;
/** Some drawings move for ever. */
const LONGEST_WAIT_MS = 3000;

/** Whether its place has got another size, for which it is still to be drawn. */
function isBetweenSizes(drawing: Drawing): boolean {
  if (drawing.isDisposed()) return false;
  const { clientWidth, clientHeight } = drawing.getDom();
  const differs = (size: number, drawn: number) => size > 0 && Math.abs(size - drawn) > 1;
  return differs(clientWidth, drawing.getWidth()) || differs(clientHeight, drawing.getHeight());
}

/** Settles when the drawings stand still. */
export async function drawingsAtRest(drawings: readonly Drawing[]): Promise<void> {
  const end = performance.now() + LONGEST_WAIT_MS;
  let quiet = 0;
  let parts = -1;
  while (quiet < QUIET_FRAMES && performance.now() < end) {
    await new Promise((resolve) => requestAnimationFrame(resolve));
    const shown = drawings.filter((drawing) => !drawing.isDisposed()).map((drawing) => drawing.getZr());
    const count = shown.reduce((sum, { storage }) => sum + storage.getDisplayList().length, 0);
    const isMoving = shown.some(({ animation }) => !animation.isFinished()) || drawings.some(isBetweenSizes);
    quiet = isMoving || count !== parts ? 0 : quiet + 1;
    parts = count;
  }
}

/** All drawings within an element. */
export const drawingsIn = (root: Element): Drawing[] =>
  Array.from(root.querySelectorAll<HTMLElement>('[_echarts_instance_]')).flatMap(
    (element) => (echarts.getInstanceByDom(element) as unknown as Drawing | undefined) ?? [],
  );

/** Waits until drawings stand still, and has them drawn with so many points for each pixel while a picture is taken. */
export async function withFineDrawings<Result>(
  drawings: readonly Drawing[],
  fineness: number,
  use: () => Promise<Result>,
): Promise<Result> {
  await drawingsAtRest(drawings);
  const release = drawings.map((drawing) => drawWith(drawing, fineness));
  try {
    return await use();
  } finally {
    for (const sharpen of release) sharpen();
  }
}

let hasExtraKinds = false;
let extraKinds: Promise<void> | undefined;

/**
 * Adds the kinds of series that the library itself lacks: liquid fill, word clouds and 3D. They are large. All who wait
 * for them go on in the order in which they asked.
 */
export function loadExtraKinds(): Promise<void> {
  extraKinds ??= Promise.all([
    import('echarts-gl/lib/echarts-gl'),
    import('echarts-gl'),
    import('echarts-liquidfill'),
    import('echarts-wordcloud'),
  ]).then(
    ([{ default: Solids }]) => {
      leaveHiddenOut(Solids.prototype);
      hasExtraKinds = true;
    },
    (error) => {
      extraKinds = undefined;
      throw error;
    },
  );
  return extraKinds;
}

interface SolidsLayer {
  update(model: unknown, drawing: Pick<Drawing, 'getWidth' | 'getHeight'>): void;
}

/** The kinds in 3D look at each drawing of the page, and would complain of all that have no size, as on a closed tab. */
function leaveHiddenOut(layer: SolidsLayer): void {
  const { update } = layer;
  layer.update = function (this: SolidsLayer, model, drawing) {
    if (drawing.getWidth() && drawing.getHeight()) update.call(this, model, drawing);
  };
}

let drawsSolids: boolean | undefined;

/** Whether this machine can draw in 3D. */
export function canDrawSolids(): boolean {
  if (drawsSolids === undefined) {
    const canvas = document.createElement('canvas');
    drawsSolids = canvas.getContext('webgl') !== null;
    releaseSolids([canvas]);
  }
  return drawsSolids;
}

/** A page has room for a few 3D drawings only, and would keep that of a removed one for a long time. */
function releaseSolids(canvases: Iterable<HTMLCanvasElement>): void {
  for (const canvas of canvases) canvas.getContext('webgl')?.getExtension('WEBGL_lose_context')?.loseContext();
}

/** Whether an option, or a script that makes some, names one of these kinds. */
export const namesExtraKinds = (text: string): boolean => /(3D|GL|\bglobe|liquidFill|wordCloud)\b/.test(text);

/** Loads them for those who can go on at once when all is there. */
export const missingExtraKinds = (): Promise<void> | undefined => (hasExtraKinds ? undefined : loadExtraKinds());

export const registerDrawingTheme = (name: string, theme: Record<string, unknown>): void =>
  echarts.registerTheme(name, theme);

/** Adds the outline of regions, under the name by which the settings of a map ask for it. */
export const registerOutline = (name: string, outline: { geoJson: object } | { svg: string }): void =>
  echarts.registerMap(name, ('svg' in outline ? outline : { geoJSON: outline.geoJson }) as never);

/** A point as the library hands it to formatters and click handlers. */
export interface PointEvent {
  componentType?: string;
  seriesType?: string;
  seriesIndex?: number;
  seriesName?: string;
  name: string;
  dataIndex: number;
  data?: unknown;
  value?: unknown;
  color?: unknown;
  marker?: string;
  percent?: number;
  event?: { event?: MouseEvent; offsetX: number; offsetY: number };
  [key: string]: unknown;
}

interface Plot {
  getModel(): { getComponent(type: 'grid', index: number): { coordinateSystem?: { getRect(): DOMRect } } | undefined };
}

/** Where the first grid of a drawing lies, between its axes; nothing for a drawing without one. */
export const plotRectOf = (drawing: Drawing): DOMRect | undefined =>
  (drawing as unknown as Plot).getModel().getComponent('grid', 0)?.coordinateSystem?.getRect();

interface PlacedAxis {
  scale: { getExtent(): number[] };
  getBandWidth(): number;
}

interface Axes {
  getModel(): { getComponent(type: string, place: number): { axis?: PlacedAxis } | undefined } | undefined;
}

/** An axis of a drawing; nothing until it is laid out. */
const axisOf = (drawing: Drawing, type: string, place: number): PlacedAxis | undefined =>
  (drawing as unknown as Axes).getModel()?.getComponent(type, place)?.axis;

/** The largest number to which an axis reaches, whatever its sign. */
export function largestOnAxis(drawing: Drawing, type: string, place: number): number | undefined {
  const ends = axisOf(drawing, type, place)?.scale.getExtent();
  return ends && Math.max(...ends.map(Math.abs));
}

/** What each category has of an axis, in pixels. */
export const bandOfAxis = (drawing: Drawing, type: string, place: number): number | undefined =>
  axisOf(drawing, type, place)?.getBandWidth();

interface BarSeries {
  seriesIndex: number;
  getData(): { count(): number; getItemLayout(place: number): DOMRect | undefined };
}

/** Where a bar stands when it has grown. */
export interface PlacedBar {
  seriesIndex: number;
  dataIndex: number;
  rect: Pick<DOMRect, 'x' | 'y' | 'width' | 'height'>;
  /** Whether it grows to the left. */
  isToLeft: boolean;
}

/** The bars of all series that are shown at these places. */
export function barsAt(drawing: Drawing, from: number, to: number): PlacedBar[] {
  const bars: PlacedBar[] = [];
  const model = (drawing as unknown as { getModel(): unknown }).getModel() as
    | { eachSeriesByType(type: string, visit: (series: BarSeries) => void): void }
    | undefined;
  model?.eachSeriesByType('bar', (series) => {
    const data = series.getData();
    for (let dataIndex = Math.max(0, from); dataIndex <= Math.min(to, data.count() - 1); dataIndex++) {
      const place = data.getItemLayout(dataIndex);
      if (!place) continue;
      const { x, y, width, height } = place;
      const [left, top] = [Math.min(x, x + width), Math.min(y, y + height)];
      const rect = { x: left, y: top, width: Math.abs(width), height: Math.abs(height) };
      bars.push({ seriesIndex: series.seriesIndex, dataIndex, rect, isToLeft: width < 0 });
    }
  });
  return bars;
}

interface DrawnSeries {
  get(path: string | readonly string[]): unknown;
  getData(): { count(): number; getItemGraphicEl(place: number): DrawnMark | null };
  getDataParams(place: number): PointEvent;
}

interface DrawnMark {
  getBoundingRect(): DOMRect;
  transformCoordToGlobal(x: number, y: number): [number, number];
}

interface Model {
  getModel(): { eachSeries(visit: (series: DrawnSeries) => void): void };
}

/** The marks of a series that is shown, without those that its reader has filtered away. */
export interface SeriesMarks {
  count: number;
  /** What a press in the middle of the mark would tell. */
  pointAt(place: number): PointEvent;
}

/** The marks of all series that answer a press. */
export function marksOfDrawing(drawing: Drawing): SeriesMarks[] {
  const found: SeriesMarks[] = [];
  (drawing as unknown as Model).getModel().eachSeries((series) => {
    const data = series.getData();
    const isForeground = series.get('silent') !== true && series.get(['tooltip', 'show']) !== false;
    if (!isForeground || data.count() === 0) return;
    const pointAt = (place: number): PointEvent => {
      const mark = data.getItemGraphicEl(place);
      const { x, y, width, height } = mark?.getBoundingRect() ?? new DOMRect();
      const [offsetX, offsetY] = mark?.transformCoordToGlobal(x + width / 2, y + height / 2) ?? [0, 0];
      return { ...series.getDataParams(place), event: { offsetX, offsetY } };
    };
    found.push({ count: data.count(), pointAt });
  });
  return found;
}
