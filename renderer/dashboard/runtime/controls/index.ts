import type { CustomModule } from '../../../charts/types/ChartFactory';
import { Navigation } from './buttons/Navigation';
import { ResetButton, SearchButton } from './buttons/QueryButton';
import { CheckBox } from './choice/ChoiceList';
import { TextDropDown, TextMultiple } from './choice/DropDown';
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
import { QuickDate } from './date/QuickDate';
import { DateFilter, PanelFilter, Radio } from './dispatch';
import { NumberRange } from './number/NumberRange';
import { NumberSlider } from './number/NumberSlider';
import { DropdownSelector } from './selector/DropdownSelector';
import { PanelSelector } from './selector/PanelSelector';
import { RadioSelector } from './selector/RadioSelector';
import { InputFilter } from './text/InputFilter';
import { CascaderFilter } from './tree/CascaderFilter';
import { TimeFilter } from './tree/TimeFilter';
import { TreeFilter } from './tree/TreeFilter';

export const controlTypes: readonly CustomModule[] = [
  { type: 'InputFilter', module: InputFilter },
  { type: 'NumberRange', module: NumberRange },
  // The odd spelling is stored.
  { type: 'numberSilder', module: NumberSlider },
  { type: 'TextDropDown', module: TextDropDown },
  { type: 'textMultiple', module: TextMultiple },
  { type: 'CheckBox', module: CheckBox },
  { type: 'Radio', module: Radio },
  { type: 'SinglePanel', module: SinglePanel },
  { type: 'MultiplePanel', module: MultiplePanel },
  { type: 'PanelFilter', module: PanelFilter },
  { type: 'YearList', module: YearList },
  { type: 'YearPanel', module: YearPanel },
  { type: 'YearMonthList', module: YearMonthList },
  { type: 'YearMonthPanel', module: YearMonthPanel },
  { type: 'YearMonthDayList', module: YearMonthDayList },
  { type: 'YearMonthDayPanel', module: YearMonthDayPanel },
  { type: 'YearMonthRange', module: YearMonthRange },
  { type: 'YearMonthDayRange', module: YearMonthDayRange },
  { type: 'DateFilter', module: DateFilter },
  { type: 'QuickDate', module: QuickDate },
  { type: 'TreeFilter', module: TreeFilter },
  { type: 'CascaderFilter', module: CascaderFilter },
  { type: 'TimeFilter', module: TimeFilter },
  { type: 'DropdownSelector', module: DropdownSelector },
  { type: 'PanelSelector', module: PanelSelector },
  { type: 'RadioSelector', module: RadioSelector },
  { type: 'SearchButton', module: SearchButton },
  { type: 'ResetButton', module: ResetButton },
  { type: 'Navigation', module: Navigation },
];
