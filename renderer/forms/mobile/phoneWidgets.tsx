/** Which widget a phone shows. Whatever has none of its own shows as on the desktop. */
import type { FormField } from '../../contracts/form';
import { isRecord } from '../../kernel/records';
import { type AnyWidget, type WidgetDefinition, type WidgetProps, widgetDefinition } from '../render/registry';
import { storedPattern } from '../render/values/storedDates';
import { MobileCheckboxesSelector, MobileRadioSelector } from './widgets/choices';
import { MobileDatePicker, MobileDateRangePicker, MobileTimePicker, MobileTimeRangePicker } from './widgets/dates';
import { MobileCascadePicker, MobilePicker, MobileTreePicker } from './widgets/pickers';
import { SimpleList } from './widgets/SimpleList';
import { MobileFileUpload, MobileImageAddress, MobileImageUpload } from './widgets/uploads';

const asWidget = (component: unknown) => component as AnyWidget;

/** A date is stored as on the desktop, so the picker gets the desktop's format. */
const dated =
  (name: string, Picker: AnyWidget, usual: string) =>
  ({ format: own, ...props }: WidgetProps) => {
    const { props: settings, precision } = props.schema;
    const format = (name === 'timeRange' && isRecord(settings) && settings.format) || own || usual;
    // Weeks and quarters are counted, not written as dates are.
    const isCounted = format === 'week' || format === 'quarter';
    const Desktop = isCounted && asWidget(widgetDefinition(name)?.component);
    if (Desktop) return <Desktop {...props} format={format} />;
    return <Picker {...props} precision={precision} format={storedPattern(format)} />;
  };

const lists = ['list', 'list1', 'tableList', 'cardList', 'cardListView', 'drawerList', 'virtualList', 'tabList'];

/** The page may have another dialog for phones. */
function UniqueCheckInput(props: WidgetProps) {
  const Desktop = asWidget(widgetDefinition('uniqueCheckInput')?.component);
  const { globalProps } = props.addons;
  const given = { ...globalProps, UniqueCheckModal: globalProps.MobileUniqueCheckModal };
  return <Desktop {...props} addons={{ ...props.addons, globalProps: given }} />;
}

/** Settings of the component library that make a value a list. The pickers of phones know one value only. */
const takesSeveral = ({ props }: FormField) =>
  isRecord(props) &&
  (['multiple', 'tags'].includes(String(props.mode)) || props.multiple === true || Boolean(props.treeCheckable));

const one = (name: string, Picker: AnyWidget) => (props: WidgetProps) => {
  const Several = takesSeveral(props.schema) && asWidget(widgetDefinition(name)?.component);
  return Several ? <Several {...props} /> : <Picker {...props} />;
};

const PHONE_WIDGETS: Readonly<Record<string, AnyWidget>> = {
  radio: asWidget(MobileRadioSelector),
  checkboxes: asWidget(MobileCheckboxesSelector),
  multiSelect: asWidget(MobileCheckboxesSelector),
  transfer: asWidget(MobileCheckboxesSelector),
  select: asWidget(one('select', asWidget(MobilePicker))),
  cascader: asWidget(one('cascader', asWidget(MobileCascadePicker))),
  treeSelect: asWidget(one('treeSelect', asWidget(MobileTreePicker))),
  date: asWidget(dated('date', asWidget(MobileDatePicker), 'date')),
  time: asWidget(dated('time', asWidget(MobileTimePicker), 'time')),
  dateRange: asWidget(dated('dateRange', asWidget(MobileDateRangePicker), 'date')),
  timeRange: asWidget(dated('timeRange', asWidget(MobileTimeRangePicker), 'time')),
  uniqueCheckInput: asWidget(UniqueCheckInput),
  upload: asWidget(MobileFileUpload),
  imageUpload: asWidget(MobileImageUpload),
  imageInput: asWidget(MobileImageAddress),
  ...Object.fromEntries(lists.map((name) => [name, asWidget(SimpleList)])),
};

/** Names that only phones know. Forms from other clients may use them. */
export const PHONE_NAMES: Readonly<Record<string, AnyWidget>> = {
  selector: asWidget(MobileCheckboxesSelector),
  picker: asWidget(MobilePicker),
  simpleList: asWidget(SimpleList),
};

/** Groups whose label would take half the screen stand under their title. */
const GROUPS: Readonly<Record<string, string>> = { subInline: 'group' };

export function phoneWidget({ widget, component, mobileComponent }: WidgetDefinition): AnyWidget | undefined {
  if (mobileComponent) return asWidget(mobileComponent);
  if (Object.hasOwn(PHONE_WIDGETS, widget)) return PHONE_WIDGETS[widget];
  const group = Object.hasOwn(GROUPS, widget) ? widgetDefinition(GROUPS[widget])?.component : undefined;
  return asWidget(group ?? component);
}
