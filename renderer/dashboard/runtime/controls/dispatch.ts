import type { WidgetClass } from '../../../charts/types/TypeRecord';
import { RadioList } from './choice/ChoiceList';
import { MultiplePanel, SinglePanel } from './choice/Panel';
import {
  YearList,
  YearMonthDayList,
  YearMonthDayPanel,
  YearMonthList,
  YearMonthPanel,
  YearPanel,
} from './date/DateControl';
import { YearMonthDayRange, YearMonthRange } from './date/DateRange';
import { PanelSelector } from './selector/PanelSelector';
import { RadioSelector } from './selector/RadioSelector';

/** Type keys that stand for several controls: fields of the record say which one is meant. */

type Pick = (record: Record<string, unknown>) => WidgetClass;

/** A widget class whose instances are those of another one. They keep the key under which they were asked for. */
function dispatching(type: string, pick: Pick): WidgetClass {
  return function Dispatch(...[element, record = {}, id]: ConstructorParameters<WidgetClass>) {
    const widget = new (pick(record))(element, record, id);
    widget._originalType = type;
    return widget;
  } as unknown as WidgetClass;
}

const DATE_CLASS_MAP: Readonly<Record<string, WidgetClass>> = {
  'year-list': YearList,
  'year-panel': YearPanel,
  'month-list': YearMonthList,
  'month-panel': YearMonthPanel,
  'month-range': YearMonthRange,
  'day-list': YearMonthDayList,
  'day-panel': YearMonthDayPanel,
  'day-range': YearMonthDayRange,
};

export const DateFilter = dispatching('DateFilter', ({ _granularity = 'day', _dateMode = 'range' }) => {
  const key = `${_granularity}-${_dateMode}`;
  return Object.hasOwn(DATE_CLASS_MAP, key) ? DATE_CLASS_MAP[key]! : YearMonthDayRange;
});

export const PanelFilter = dispatching('PanelFilter', ({ _dataSource, _selectMode }) => {
  if (_dataSource === 'selector') return PanelSelector;
  return _selectMode === 'multiple' ? MultiplePanel : SinglePanel;
});

export const Radio = dispatching('Radio', ({ _dataSource }) =>
  _dataSource === 'selector' ? RadioSelector : RadioList,
);
