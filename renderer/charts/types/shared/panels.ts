import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, LabelOption } from '../../../platform/drawing';
import type { BoundField, DataBlock } from '../../contracts';
import { lengthOf } from '../../core/options/categoryLabels';
import type { OptionTarget } from '../../core/options/target';
import { LEVEL_HEIGHT } from './hierarchy';

/** Small multiples: panels with axes of their own, one above the other. All sizes are in pixels. */

const GAP = 16;
const TOP = 28;
const BOTTOM = 32;
const LEFT = 88;
/** Without a name or a title beside the axis. */
const NARROW_LEFT = 56;
const RIGHT = 24;
const AXIS_NAME_GAP = 48;
const WIDEST_LEAF = 140;
export const TITLE_COLUMN = { left: 8, width: 72 };

/** The names under which a field may stand in the rows of its dataset. */
const keysOf = ({ uuid, field, name, o_name, columnId }: Partial<BoundField> & { columnId?: string }): string[] =>
  [uuid, field, name, o_name, columnId].filter((key): key is string => Boolean(key)).map(String);

const nameOfColumn = (column: unknown): unknown =>
  isRecord(column) ? (column.field ?? column.name ?? column.o_name ?? column.id) : column;

/** The values of a field, one for each row of a list of records or of a table. */
export function getPartitionFieldValues(data: unknown, field: Partial<BoundField>): unknown[] {
  const keys = keysOf(field);
  if (keys.length === 0) return [];
  if (Array.isArray(data)) {
    return data.map((row) => {
      const key = isRecord(row) ? keys.find((own) => Object.hasOwn(row, own)) : undefined;
      return key === undefined ? undefined : row[key];
    });
  }
  const { columns = [], data: rows, rows: ownRows } = recordOf(data) as Partial<DataBlock> & PlainRecord;
  const names = columns.map(nameOfColumn);
  const place = names.findIndex((name) => keys.includes(String(name)));
  const list = rows ?? ownRows ?? [];
  if (place < 0 || !Array.isArray(list)) return [];
  return list.map((row: unknown) => (Array.isArray(row) ? row[place] : (row as PlainRecord)?.[String(names[place])]));
}

/** The values of a field as they are drawn. Rows of the dataset serve only where they are the drawn ones. */
export function getPartitionSourceValues(
  { dataHandler }: Pick<OptionTarget, 'dataHandler'>,
  field: Partial<BoundField>,
): readonly unknown[] {
  const drawn = keysOf(field)
    .map((key) => dataHandler.getDataByColumn(key))
    .find((values) => values.length > 0);
  if (drawn) return drawn;
  const values = getPartitionFieldValues(dataHandler.originalData, field);
  return values.length === dataHandler.df?.size ? values : [];
}

/** Distances that older versions wrote without being asked. */
const UNCHOSEN_GAPS = [15, 50, 72];

/** The distance between a value axis and its name. */
export function resolveAxisNameGap(configuredGap: unknown, extensionGap?: unknown): number {
  if (extensionGap !== undefined && Number.isFinite(Number(extensionGap))) return Number(extensionGap);
  const gap = configuredGap === undefined ? Number.NaN : Number(configuredGap);
  return Number.isFinite(gap) && !UNCHOSEN_GAPS.includes(gap) ? gap : AXIS_NAME_GAP;
}

const categoryLabels = (show: boolean): LabelOption => ({ show, hideOverlap: true, margin: 8 });

/** The axes of one panel of bars. */
export function axisDefaults(
  direction: unknown,
  categories: readonly unknown[],
  showLabels: boolean,
): Record<'xAxis' | 'yAxis', AxisOption> {
  const shown = { axisLabel: { show: true }, axisTick: { show: true }, splitLine: { show: true } };
  const names = {
    type: 'category',
    data: [...categories],
    axisLabel: categoryLabels(showLabels),
    triggerEvent: true,
  };
  if (direction === 'horizontal') return { xAxis: { type: 'value', ...shown }, yAxis: { ...names, inverse: true } };
  return {
    xAxis: { ...names, boundaryGap: true, splitLine: { show: false } },
    yAxis: { type: 'value', splitNumber: 5, ...shown },
  };
}

/** What a letter of the Latin alphabet takes of its height. */
const LETTER = 0.62;
const WIDEST_LABEL = 180;

/** What the labels of a category axis take beside it. */
export function estimateLabelExtent(categories: readonly unknown[], axisLabel: LabelOption = {}): number {
  if (axisLabel.show === false) return 8;
  const fontSize = Math.max(8, Number(axisLabel.fontSize) || 12);
  const margin = Math.max(0, Number(axisLabel.margin) || 8);
  const letters = categories.map((name) => {
    const text = String(name ?? '');
    // Chinese letters are as wide as high.
    const wide = [...text].filter((letter) => lengthOf(letter) === 1).length;
    return [...text].length - wide + wide / LETTER;
  });
  const width = Math.min(letters.reduce((most, own) => Math.max(most, own), 0) * fontSize * LETTER, WIDEST_LABEL);
  const angle = (Math.abs(Number(axisLabel.rotate) || 0) * Math.PI) / 180;
  const band = Math.abs(Math.sin(angle)) * width + Math.abs(Math.cos(angle)) * fontSize;
  return Math.min(margin + band + 6, WIDEST_LEAF);
}

/** A part of the drawing that shows one combination of values, or one measure. */
export interface Panel {
  key: string;
  partitionKey: string;
  /** The values of the fields that split the chart. */
  partitionValues: unknown[];
  partitionLabel: string;
  partitionIndex: number;
  measureIndex?: number;
  values?: unknown[];
}

interface TitleRequest {
  panels?: readonly Pick<Panel, 'partitionLabel'>[];
  grids?: readonly PlainRecord[];
  show?: boolean;
  textStyle?: PlainRecord;
}

const numberOf = (value: unknown) =>
  typeof value === 'string' && !/^\s*[\d.]+\s*$/.test(value) ? Number.NaN : Number(value ?? Number.NaN);

/** The titles beside the panels, each in the middle of its own. */
export function buildPartitionPanelTitles({
  panels = [],
  grids = [],
  show = true,
  textStyle = {},
}: TitleRequest): PlainRecord[] {
  if (!show) return [];
  return panels.flatMap(({ partitionLabel }, place) => {
    const [top, height] = [numberOf(grids[place]?.top), numberOf(grids[place]?.height)];
    if (!partitionLabel || !Number.isFinite(top) || !Number.isFinite(height)) return [];
    const { color = '#595959', fontFamily, fontSize, fontStyle, fontWeight } = textStyle;
    const style = {
      text: partitionLabel,
      width: TITLE_COLUMN.width,
      overflow: 'truncate',
      align: 'center',
      verticalAlign: 'middle',
      fill: color,
      fontFamily,
      fontSize: Number(fontSize) || 12,
      fontStyle,
      fontWeight,
    };
    const id = `partition-panel-title-${place}`;
    return [
      {
        id,
        type: 'text',
        silent: true,
        partitionPanelTitle: true,
        left: TITLE_COLUMN.left,
        top: top + height / 2,
        style,
      },
    ];
  });
}

interface PanelRequest {
  count?: unknown;
  height?: unknown;
  gap?: unknown;
  top?: unknown;
  bottom?: unknown;
  left?: unknown;
  right?: unknown;
  showXAxisLabel?: 'last' | 'all';
  showPanelTitle?: boolean;
  axisNames?: readonly unknown[];
  hierarchyLevelCount?: number;
}

const sizeOf = (value: unknown, fallback: number) =>
  Math.max(0, value === null || value === '' || !Number.isFinite(Number(value)) ? fallback : Number(value));

/** The places and the axes of the panels, from the top to the bottom. */
export function buildPartitionAxes({
  count,
  height,
  gap,
  top,
  bottom,
  left,
  right = RIGHT,
  showXAxisLabel = 'last',
  showPanelTitle = true,
  axisNames = [],
  hierarchyLevelCount = 0,
}: PanelRequest): { grid: PlainRecord[]; xAxis: AxisOption[]; yAxis: AxisOption[] } {
  const panels = Math.max(1, Number(count) || 1);
  const [above, between, configured] = [sizeOf(top, TOP), sizeOf(gap, GAP), sizeOf(bottom, BOTTOM)];
  const reserve = Math.max(0, hierarchyLevelCount) * LEVEL_HEIGHT;
  const below = reserve > 0 ? Math.max(configured, BOTTOM + 12 + reserve) : configured;
  const available = Math.max(1, sizeOf(height, 360) - above - below - between * (panels - 1));
  const panelHeight = Math.max(1, available / panels);
  const hasNames = showPanelTitle && axisNames.some(Boolean);
  const places = Array.from({ length: panels }, (_, place) => place);
  return {
    grid: places.map((place) => ({
      top: above + place * (panelHeight + between),
      height: panelHeight,
      left: left ?? (hasNames ? LEFT : NARROW_LEFT),
      right,
      outerBoundsMode: 'none',
    })),
    xAxis: places.map((gridIndex) => {
      const isLast = gridIndex === panels - 1;
      const show = showXAxisLabel === 'all' || isLast;
      return {
        type: 'category',
        gridIndex,
        boundaryGap: false,
        silent: false,
        triggerEvent: true,
        data: [],
        axisLabel: categoryLabels(show),
        axisTick: { show },
        axisLine: { show: isLast },
      };
    }),
    yAxis: places.map((gridIndex) => ({
      type: 'value',
      gridIndex,
      name: showPanelTitle ? verticalAxisName(axisNames[gridIndex] ?? '') : '',
      nameLocation: 'middle',
      nameGap: AXIS_NAME_GAP,
      nameRotate: 0,
      axisLabel: { show: true },
    })),
  };
}

/** A name from top to bottom, with one letter on each line. */
export function verticalAxisName<Name>(value: Name, maxLines?: unknown): Name | string {
  if (value === undefined || value === null || value === '') return value;
  const letters = [...String(value).replace(/[\r\n]/g, '')];
  const lines = maxLines === undefined ? Number.NaN : Number(maxLines);
  if (!Number.isFinite(lines) || letters.length <= lines) return letters.join('\n');
  const visible = Math.max(1, Math.floor(lines));
  return [...letters.slice(0, visible - 1), '...'].join('\n');
}
