import { listOf } from '../kernel/records';

/** Bars that are piled of pictures, as the library has laid them out. */
interface PictureBars {
  coordinateSystem?: {
    getBaseAxis(): { isHorizontal(): boolean };
    getOtherAxis(axis: object): { dataToCoord(value: number): number };
    master: { getRect(): DOMRect };
  };
  getData(): {
    count(): number;
    getItemLayout(bar: number): DOMRect | undefined;
    getItemVisual(bar: number, name: 'symbolSize'): unknown;
    setItemVisual(bar: number, name: 'symbolSize', size: unknown): void;
    getItemModel(bar: number): { option: object; get(setting: string): unknown };
  };
}

/** A size in pixels, or in percent of another one. */
const pixelsOf = (size: unknown, whole: number): number => {
  const number = Number.parseFloat(String(size)) || 0;
  return String(size).includes('%') ? (number / 100) * whole : number;
};

/** How many pictures these bars would hold. */
function countPictures(series: PictureBars): number {
  const { coordinateSystem } = series;
  if (!coordinateSystem) return 0;
  const base = coordinateSystem.getBaseAxis();
  const isUpright = base.isHorizontal();
  const [along, across] = isUpright ? (['height', 'width'] as const) : (['width', 'height'] as const);
  const room = coordinateSystem.master.getRect()[along];
  const bars = series.getData();
  let count = 0;
  for (let bar = 0; bar < bars.count(); bar++) {
    const settings = bars.getItemModel(bar);
    const repeat = settings.get('symbolRepeat');
    const place = bars.getItemLayout(bar);
    if (!repeat || !place) continue;
    const sizes = listOf<unknown>(bars.getItemVisual(bar, 'symbolSize') ?? '100%');
    const size = pixelsOf(isUpright ? sizes.at(-1) : sizes[0], Math.abs(place[across]));
    const step = size + 2 * pixelsOf(settings.get('symbolMargin') ?? '15%', size);
    const bounds = listOf<unknown>(settings.get('symbolBoundingData') ?? []).map(
      (value) => Math.abs(coordinateSystem.getOtherAxis(base).dataToCoord(Number(value))) || 0,
    );
    const length = Math.max(room, Math.abs(place[along]), ...bounds);
    count += Number.isFinite(Number(repeat)) && repeat !== true ? Number(repeat) : length / Math.max(step, 0);
  }
  return count;
}

/** What a drawing paints without a wait. */
const MOST_PICTURES = 20_000;

/**
 * Draws each bar as one picture where piles of them would be too many to paint: narrow bars hold millions that nobody can
 * tell apart, and so does a bar that ends far beyond its axis. This step runs once the library knows where the bars are.
 */
export function limitPictures(model: {
  eachSeriesByType(type: string, visit: (series: PictureBars) => void): void;
}): void {
  const all: PictureBars[] = [];
  model.eachSeriesByType('pictorialBar', (series) => void all.push(series));
  if (all.reduce((sum, series) => sum + countPictures(series), 0) <= MOST_PICTURES) return;
  for (const series of all) {
    const bars = series.getData();
    const settingsOf = bars.getItemModel.bind(bars);
    bars.getItemModel = (bar) => {
      const settings = settingsOf(bar);
      settings.option = { ...settings.option, symbolRepeat: false };
      return settings;
    };
    for (let bar = 0; bar < bars.count(); bar++) bars.setItemVisual(bar, 'symbolSize', ['100%', '100%']);
  }
}
