import { fieldType } from '../../../charts/core/data/format/format';
import { CLICK_DIALOG, captionOf, chart_event, createEventBtn } from '../../../charts/core/draw/clickDialog';
import { linkValues, namesOfMeasure, valuesAbove } from '../../../charts/core/draw/jumpValues';
import { type ClickEvent, type DrillRequest, FieldType, type SelectorValue } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { openAddress } from '../../../platform/openAddress';
import { h } from '../../../widgets/base/h';
import { scaleOf } from '../../../widgets/base/scale';
import { dashboardOf } from '../../runtime/widget';
import { identifiersOf } from '../model/columns';
import type { CellStyle, TableColumn, TableModel, TableRow } from '../model/contracts';
import { normalizeStyle } from '../rules/warnings';
import type { TableV2Host } from './TableV2Host';

const LINKAGE = 1;
const DRILL = 2;

/** A value of a clicked row, under the names by which others know it. */
type RowValue = SelectorValue & DrillRequest;

/** Where in the drawn table something happened. */
export interface CellPlace {
  row: TableRow;
  column: TableColumn;
  rowIndex: number;
  columnIndex: number;
}

/** What a click on a cell of the column does. */
export function eventsOf(events: readonly ClickEvent[], column: TableColumn): ClickEvent[] {
  const own = identifiersOf(column);
  return events.filter(({ position }) => {
    const isEverywhere = position === undefined || position === null || Number(position) === 1;
    return isEverywhere || own.includes(String(position));
  });
}

/** The values of a row as the dataset has them: with the texts that the table shows, no other widget would find them. */
export function interactionValues(model: TableModel, row: TableRow): RowValue[] {
  return model.columns.map((column) => {
    const { field, measure, key, label, index } = column;
    const own = field ?? measure;
    const value = model.source.value(row.position, index);
    return {
      name: label || own?.name || key,
      realname: own?.field ?? own?.uuid ?? key,
      value,
      text: model.source.text(row.position, index),
      type: typeof value === 'number' ? FieldType.number : own ? (fieldType(own) as RowValue['type']) : FieldType.text,
    };
  });
}

/**
 * The columns of the dimensions that a row says something of. A total and a folded group have no value below their own, and
 * a click on a merged cell means its group, not the row that happens to be the first there.
 */
function meantDimensions({ meta, spans }: TableModel, row: TableRow, place?: CellPlace): readonly number[] {
  const dimensions = meta.dimensionColumnIndexes ?? [];
  const deepest = row.totalScopeLevel ?? row.level ?? dimensions.length - 1;
  const isMerged = place && (spans.get(place.rowIndex, place.columnIndex)?.rowSpan ?? 1) > 1;
  const clicked = isMerged ? dimensions.indexOf(place.columnIndex) : deepest;
  return dimensions.slice(0, Math.min(deepest, clicked) + 1);
}

/** What filters linked widgets: of a detail table all that the row has, of others the dimensions down the side. */
export function linkageValues(model: TableModel, row: TableRow, place?: CellPlace): SelectorValue[] {
  const values = interactionValues(model, row).map(({ name, realname, value, type }) => ({
    name,
    realname,
    value,
    type,
  }));
  if (!model.meta.dimensionColumnIndexes) return values.filter((_, column) => !model.columns[column]!.isNumber);
  return meantDimensions(model, row, place).flatMap((column) => values[column] ?? []);
}

/** The values of a clicked row by column, without dimensions that the click says nothing of. */
function clickedValues(model: TableModel, place: CellPlace): (RowValue | undefined)[] {
  const { dimensionColumnIndexes = [] } = model.meta;
  const meant = meantDimensions(model, place.row, place);
  return interactionValues(model, place.row).map((value, column) =>
    dimensionColumnIndexes.includes(column) && !meant.includes(column) ? undefined : value,
  );
}

/** The value by which a click drills: that of its own column, else the first one of the row that can be drilled. */
function drillValue(host: TableV2Host, place: CellPlace): DrillRequest | undefined {
  const values = clickedValues(host.tableModel!, place);
  return [values[place.columnIndex], ...values].find((value) => value && host.dataHandler.isDrillable(value));
}

/** Runs what a click on a cell asks for, or offers it where there is more than one thing. */
export function handleCellClick(host: TableV2Host, place: CellPlace, event: MouseEvent): ClickEvent[] {
  const drilled = drillValue(host, place);
  const events = eventsOf(host._clickEvents, place.column).filter(({ eventType }) => eventType !== DRILL || drilled);
  const [only, ...others] = events;
  if (!only) return [];
  const data = { id: host.id, indexs: drilled ? [drilled as RowValue] : [] };
  if (others.length === 0) {
    if (only.eventType === DRILL) host.updateBread(drilled!);
    else execute(host, only, place);
    return events;
  }
  const dialog = h('div', CLICK_DIALOG);
  for (const item of events) {
    createEventBtn({
      btnText: captionOf(item),
      newDiv: dialog,
      data,
      btnClickFn: (_data, _widget, done) => {
        done();
        execute(host, item, place);
      },
      self: host,
      item,
    });
  }
  const box = host.controlEl.el;
  const { left, top } = box.getBoundingClientRect();
  const scale = scaleOf(box);
  chart_event.show(dialog, box, { x: (event.clientX - left) / scale, y: (event.clientY - top) / scale });
  return events;
}

function execute(host: TableV2Host, event: ClickEvent, place: CellPlace): void {
  const { row, column, rowIndex, columnIndex } = place;
  const { id, tableModel } = host;
  if (event.eventType === LINKAGE) {
    host.emitSelectData({ id, indexs: linkValues(linkageValues(tableModel!, row, place), host.dataHandler) });
    return;
  }
  const dashboard = dashboardOf(host);
  const request = {
    id,
    indexs: [...jumpValues(tableModel!, place), ...valuesAbove(host.dataHandler)],
    rowContext: { rowIndex, rowKey: row.key },
    cellContext: { rowIndex, colIndex: columnIndex, columnKey: column.key },
  };
  if (dashboard) dashboard.penetrateManager.penetrate(request, event);
  else if (event.url) openAddress(event.url, event.target);
}

/** The parameters of a jump name a field as its author does: by its own name, or by the one in the header. */
function jumpValues(model: TableModel, place: CellPlace): DrillRequest[] {
  return clickedValues(model, place).flatMap((value, column) => {
    if (!value) return [];
    const { measure, field } = model.columns[column]!;
    const own = measure ? namesOfMeasure(measure) : [field?.name, field?.field];
    const names = new Set([value.name, ...own].filter((one) => one !== undefined));
    return [...names].map((one) => ({ ...value, name: one }));
  });
}

/** How the cells of a column show that they can be clicked. */
export function clickStyle(events: readonly ClickEvent[], column: TableColumn): CellStyle | undefined {
  const own = eventsOf(events, column);
  if (own.length === 0) return undefined;
  const styles = own.map(({ content }) => (isRecord(content) ? normalizeStyle(content.style) : {}));
  return Object.assign({ cursor: 'pointer' }, ...styles);
}
