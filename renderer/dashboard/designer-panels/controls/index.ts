/*
 * Fills the registry of controls when the module is loaded; it exports nothing, so importing it is
 * enough. A key is the name that a setting gives as its `widget`, and its value builds the control
 * for one such setting. The builders are offered the setting, the context of the panel and the
 * form, and pass on just what their control takes.
 */
import { Cascader, type ChosenRegion } from '../Cascader';
import { ColorGroup } from '../colours/ColorGroup';
import { ColorList } from '../colours/ColorList';
import { ColourSteps } from '../colours/ColourSteps';
import { GradientControl } from '../colours/GradientControl';
import { addEvent } from '../events/addEvent';
import { customRidio } from '../fonts/customRidio';
import { FontStyle } from '../fonts/FontStyle';
import { MulHades } from '../headers/MulHades';
import { GroupMergeHeads } from '../headers/StackGroups';
import { AxisValue } from '../lines/AxisValue';
import { ChartLine } from '../lines/ReferenceLines';
import { CustomButtonList, TargetControl } from '../lists/CustomButtonList';
import { OptionList } from '../lists/OptionList';
import { TabItems, TabsConfig } from '../lists/TabsConfig';
import { toolbar } from '../lists/toolbar';
import { customIcon } from '../marks/customIcon';
import { IconList } from '../marks/IconList';
import { IconSetting } from '../marks/IconSetting';
import { builtInUploadPictures, uploadPictures } from '../pictures/uploadPictures';
import { uploadPicturesGroup } from '../pictures/uploadPicturesGroup';
import type { RegionType } from '../regions';
import { registerControls } from '../registry';
import { filterScope } from '../scope/filterScope';
import { seriesLabel } from '../series/seriesLabel';
import { customAlignments } from '../tables/alignment';
import { EventDropdownSelect } from '../tables/ColumnChoice';
import { totalEvent } from '../tables/totals';
import { customWidths } from '../tables/widths';
import { FieldMarkup } from '../texts/FieldMarkup';
import { FieldText } from '../texts/FieldText';
import { editor } from '../texts/RichContent';
import { ParamsPanel } from './ParamsPanel';
import { TextContent, widthHeight } from './page';
import { plainControls } from './plain';
import { RadiusControl } from './RadiusControl';
import { TableStyle } from './tiles';

// `plainControls` is spread first, so a name listed below it would replace a plain one of the same
// name.
registerControls({
  ...plainControls,
  // Built from the setting alone: the control is handed no fields, datasets or form.
  gradient: (item) => new GradientControl(item),
  fontStyle: (item) => new FontStyle(item),
  iconToggle: (item) => new customRidio(item),
  // Gets the context itself and not a list of fields, because `fields()` gives those of the moment
  // whenever the control asks.
  fieldText: (item, context) => new FieldText(item, context),
  fieldMarkup: (item, context) => new FieldMarkup(item, context),
  radius: (item) => new RadiusControl(item),
  seriesColors: (item, context) => new ColorGroup(item, context),
  rangeColors: (item, context) => new ColorList(item, context),
  colourSteps: (item) => new ColourSteps(item),
  // Takes `options` out of the context while building, so the control gets that one object and
  // neither the fields nor the datasets.
  picture: (item, { options }) => new uploadPictures(item, options),
  builtInPicture: (item, { options }) => new builtInUploadPictures(item, options),
  pictures: (item, { options }) => new uploadPicturesGroup(item, options),
  icon: (item) => new IconList(item),
  customIcon: (item, { options }) => new customIcon(item, options),
  iconSetting: (item, { options }) => new IconSetting(item, options),
  richContent: (item, { options }) => new editor(item, options),
  toolbar: (item, context) => new toolbar(item, context),
  seriesLabel: (item, context) => new seriesLabel(item, context),
  tableStyle: (item) => new TableStyle(item),
  tabPages: (item, context) => new TabsConfig(item, context),
  tabItems: (item, context) => new TabItems(item, context),
  customButtons: (item, context) => new CustomButtonList(item, context),
  // Gets the form too, through which a control can find other settings by their path, set them, or
  // try values out in the preview.
  totals: (item, context, form) => new totalEvent(item, context, form),
  optionList: (item) => new OptionList(item),
  filterScope: (item, context) => new filterScope(item, context),
  eventEditor: (item, context) => new addEvent(item, context),
  headerGroups: (item, context, form) => new MulHades(item, context, form),
  stackGroups: (item, context, form) => new GroupMergeHeads(item, context, form),
  // One class serves this setting and the next; the last argument tells widths from alignments.
  columnWidth: (item, context, form) => new EventDropdownSelect(item, context, form, customWidths),
  columnAlign: (item, context, form) => new EventDropdownSelect(item, context, form, customAlignments),
  markLine: (item, context, form) => new ChartLine(item, context, form),
  // The form is the third argument, so the context has to be named to reach it, though this
  // control doesn't take it.
  axisValue: (item, _context, form) => new AxisValue(item, form),
  target: (item, context) => new TargetControl(item, context),
  // `initCascader` is a step of its own after construction, hence a body that returns the control
  // and not the result of that call. A setting without a key gets an empty one.
  region({ key = '', default: value, type }) {
    const control = new Cascader({ key, default: value as ChosenRegion[], type: type as RegionType });
    control.initCascader();
    return control;
  },
  // Needs the context and not its present `sources`: `ParamsPanel` reads them again at each
  // pointer or key press inside it, which lets in datasets that came later.
  params: (item, context) => new ParamsPanel(item, context),
  sizePair: (item) => new widthHeight(item),
  userText: (item) => new TextContent(item),
});
