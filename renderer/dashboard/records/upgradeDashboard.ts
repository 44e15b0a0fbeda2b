/*
 * Takes an older dashboard record apart and rebuilds it as canvas, layout, charts, relations, data
 * sources, watermark and toolbar. `upgradeDashboard` checks the outer shape and hands each piece
 * to a function of its own, which copes with input of the wrong type. Pieces with nothing to say
 * come back undefined and are dropped at the end, whereas canvas and layout are there for every
 * record. Sizes, positions and turns are read out of CSS texts as numbers on the way.
 */
import type {
  CanvasRecord,
  DashboardRelation,
  LayoutItem,
  ToolbarButton,
  ToolbarShort,
} from '../../contracts/dashboard';
import type { Id, Json } from '../../contracts/widget';
import { isGiven, isRecord, omitKeys, type PlainRecord, recordOf } from '../../kernel/records';
import { linksOf } from './boxes';
import { clickEventsOf } from './upgradeInteractions';
import { type OldWidget, upgrade } from './upgradeWidget';

/**
 * Brings a dashboard that was saved as a list of widgets and a layout in CSS texts to the parts of today. The record
 * that it gets stays as it is.
 */
export function upgradeDashboard(config: unknown): Json {
  // Whatever is not a record is handed back unchanged, so callers may get null or a list here.
  if (!isRecord(config)) return config as Json;
  const reportConfig = recordOf(config.reportConfig);
  // Entries that are not records go first, because the code below destructures each one and would
  // throw on null.
  const child = (Array.isArray(reportConfig.child)
    ? reportConfig.child.filter(isRecord)
    : []) as unknown as OldWidget[];
  const layout = isRecord(reportConfig.layout) ? reportConfig.layout : undefined;
  // Relations are read from the old options, where `eventConfig` still has the form that
  // `upgradeRelations` expects.
  const relations = upgradeRelations(child);
  // In `charts`, the upgraded fields come after the remaining ones and win where both have the
  // same name.
  const parts: Json = {
    canvas: upgradeCanvas(layout?.report),
    theme: reportConfig.theme,
    layout: upgradeLayout(layout),
    charts: child.map(({ id, type, option, ...others }) => ({ ...others, ...upgrade({ id, type, option }) })),
    relations: relations.length > 0 ? relations : undefined,
    dataSources: upgradeDataSources(config.reportData),
    watermark: upgradeWatermark(reportConfig.watermarkData),
    toolbar: upgradeToolbar(reportConfig.toolbarConfig),
  };
  return withoutGaps(parts);
}

/**
 * Only undefined and null count as gaps, and only at the top level: 0, false, empty texts and
 * empty objects stay.
 */
const withoutGaps = <Entry extends object>(record: Entry): Entry =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined && value !== null)) as Entry;

/** The number at the start of a text such as "960px". */
function sizeOf(text: unknown): number | undefined {
  // Parsing stops at the first character that is no digit, so "12.7px" gives 12, and "auto" gives
  // NaN and thus undefined.
  const size = Number.parseInt(String(text), 10);
  return isGiven(text) && Number.isFinite(size) ? size : undefined;
}

/** What an older page has in words that have others today. */
const OF_PAGE = [
  ...['width', 'height', 'type', 'single_height', 'previewWidth', 'controlLoadingAnimation', 'padding'],
  ...['backgroundColor', 'backgroundImage', 'backgroundSize'],
];

export function upgradeCanvas(page: unknown): CanvasRecord {
  // These sizes serve only when there is no page record at all. A page that lacks a width gets
  // none.
  if (!isRecord(page)) return { width: 1920, height: 1080, scaling: 'adaptScreen' };
  const { width, height, type, single_height, previewWidth, controlLoadingAnimation, padding } = page;
  // A background size is kept only along with an image, and a padding of "0" is treated as none.
  const style = withoutGaps({
    background: page.backgroundColor,
    backgroundImage: page.backgroundImage,
    backgroundSize: page.backgroundImage ? page.backgroundSize : undefined,
    padding: isGiven(padding) && padding !== '0' ? padding : undefined,
  });
  // Keys not in `OF_PAGE` pass through under their own names. The scaling is `keepRatio` only for
  // the text "2", and `adaptScreen` for any other type.
  return withoutGaps({
    ...omitKeys(page, OF_PAGE),
    width: sizeOf(width),
    height: sizeOf(height),
    singleHeight: sizeOf(single_height),
    previewWidth: sizeOf(previewWidth),
    scaling: type === '2' ? 'keepRatio' : 'adaptScreen',
    controlLoadingAnimation: controlLoadingAnimation as boolean | undefined,
    style: Object.keys(style).length > 0 ? (style as CanvasRecord['style']) : undefined,
  } satisfies CanvasRecord);
}

/**
 * The exponent is for tiny numbers, which JavaScript writes like 1.5e-7. The single capturing
 * group gives x and y as groups 1 and 2 of `TRANSLATE`.
 */
const NUMBER = '(-?[\\d.]+(?:e-?\\d+)?)';
const TRANSLATE = new RegExp(`translate\\(\\s*${NUMBER}px\\s*,\\s*${NUMBER}px\\s*\\)`);
const ROTATE = new RegExp(`rotate\\(\\s*${NUMBER}deg\\s*\\)`);

export function upgradeLayout(layout: unknown): { mode: 'free'; items: Record<string, LayoutItem> } {
  // The entry `report` describes the page, which `upgradeCanvas` reads; the other keys are ids of
  // widgets.
  const boxes = Object.entries(recordOf(layout)).filter(([id, box]) => id !== 'report' && isRecord(box));
  return { mode: 'free', items: Object.fromEntries(boxes.map(([id, box]) => [id, itemOf(box as PlainRecord)])) };
}

/** Places were CSS. */
const OF_BOX = ['width', 'height', 'zIndex', 'transform', 'transformOrigin', 'position', 'left', 'top', 'display'];

/**
 * For example, "translate(10px, 20px) rotate(90deg)" gives x 10, y 20 and rotate 90.
 */
function itemOf(box: PlainRecord): LayoutItem {
  const transform = String(box.transform ?? '');
  // The pattern matches both numbers or neither, so testing `x` alone is enough below.
  const [, x, y] = TRANSLATE.exec(transform) ?? [];
  const turn = Number(ROTATE.exec(transform)?.[1] ?? 0);
  // A turn of 0 adds no key, as spreading 0 adds nothing. `left` and `top` are dropped, since the
  // place is taken from the transform alone.
  return withoutGaps({
    ...omitKeys(box, OF_BOX),
    ...(x !== undefined && { x: Number(x), y: Number(y) }),
    ...(turn && { rotate: turn }),
    width: sizeOf(box.width),
    height: sizeOf(box.height),
    zIndex: box.zIndex as Id | undefined,
    transformOrigin: (box.transformOrigin as string | undefined) || undefined,
    ...linksOf(box),
  });
}

/** Clicks that filter other widgets or lead to an address, and the widgets that a filter control drives. */
export function upgradeRelations(child: readonly OldWidget[]): DashboardRelation[] {
  // One widget may yield several relations or none, which `flatMap` joins into one flat list.
  return child.flatMap(({ id: source, option }) => {
    const eventConfig = isRecord(option) && isRecord(option.eventConfig) ? option.eventConfig : {};
    const clicks = clickEventsOf(eventConfig).flatMap(
      ({ eventType, linkChart, url, targetType }): DashboardRelation[] => {
        // `Number` lets "1" and 1 count alike. Type 1 needs a linked chart and type 3 an address;
        // other clicks give no relation.
        if (Number(eventType) === 1 && linkChart) return [{ type: 'crossFilter', source, targets: [linkChart as Id] }];
        if (Number(eventType) !== 3 || !url) return [];
        return [{ type: 'drillthrough', source, target: { url: String(url), target: String(targetType ?? '_blank') } }];
      },
    );
    const { show, filterScope } = recordOf(eventConfig.filterControl);
    // A scope counts only while the control is shown, and an empty one adds no filter relation.
    const scope = show && Array.isArray(filterScope) ? filterScope.filter(isRecord) : [];
    if (scope.length === 0) return clicks;
    return [...clicks, { type: 'filter', source, targets: scope.map(({ id }) => ({ chart: id as Id, field: '' })) }];
  });
}

export function upgradeDataSources(reportData: unknown): Json | undefined {
  const entries = (Array.isArray(reportData) ? reportData : []).flatMap((source) => {
    if (!isRecord(source)) return [];
    const { response_data } = source;
    // Columns and data on the source itself win over those in `response_data`. A source with
    // neither is left out, and of two with the same name the later one stays.
    const block = source.columns && source.data ? source : isRecord(response_data) ? response_data : undefined;
    return block ? [[String(source.name), { columns: block.columns, rows: block.data }]] : [];
  });
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

export function upgradeWatermark(watermarkData: unknown): Json | undefined {
  if (!isRecord(watermarkData) || Object.keys(watermarkData).length === 0) return undefined;
  const { text, fontSize, color, rotate } = watermarkData;
  if (!text) return watermarkData; // in one of the newer forms
  // A size or colour that is 0 or empty is left out, but a `rotate` of 0 stays, as only null and
  // undefined are gaps.
  const style = withoutGaps({ fontSize: fontSize || undefined, color: color || undefined, rotate });
  return { text, ...(Object.keys(style).length > 0 && { style }) };
}

/**
 * Several old switches may stand for one button: any of the three downloads turns on `export`.
 */
const BUTTONS = {
  fullscreen: ['full__open'],
  export: ['download__open', 'downloadPdf__open', 'downloadExcel__open'],
  print: ['print__open'],
  refresh: ['refresh__open'],
} as const satisfies Record<string, readonly `${ToolbarButton}__open`[]>;

export function upgradeToolbar(toolbarConfig: unknown): ToolbarShort | undefined {
  const toolbar = isRecord(toolbarConfig) && isRecord(toolbarConfig.toolbar) ? toolbarConfig.toolbar : {};
  const names = Object.keys(BUTTONS) as (keyof typeof BUTTONS)[];
  // The order follows `BUTTONS`, not the record. With only `downloadPdf__open` set, the result is
  // `{ show: true, items: ['export'] }`.
  const items = names.filter((name) => BUTTONS[name].some((key) => toolbar[key]));
  return items.length > 0 ? { show: true, items } : undefined;
}
