/*
 * The widget kit as a whole: engines import single widgets from here, and the module itself is the page global `LMUI`.
 */
export { cls } from './base/cls';
export { getConfigValue, getMobileConfigValue, setConfig } from './base/config';
export { ElementWrapper, h } from './base/h';
export {
  CARET_DOWN_OUTLINED_SVG,
  CARET_RIGHT_OUTLINED_SVG,
  caretDownOutlined,
  deleteOutlined,
  editOutlined,
  minusCircleOutlined,
  plusCircleOutlined,
} from './base/icons';
export { chineseText, extendDisplayTexts, tText } from './base/texts';
export { LmButton } from './button/LmButton';
export { LmCascader } from './cascader/LmCascader';
export { LmCheckbox } from './choice/LmCheckbox';
export { LmCheckboxGroup } from './choice/LmCheckboxGroup';
export { LmRadio } from './choice/LmRadio';
export { LmRadioGroup } from './choice/LmRadioGroup';
export { LmSegmented } from './choice/LmSegmented';
export { LmSwitch } from './choice/LmSwitch';
export { LmColorPicker } from './colour-picker/LmColorPicker';
export { Select } from './dashboard-select/Select';
export { LmDatePicker } from './dates/LmDatePicker';
export { LmMobileDatePicker } from './dates/LmMobileDatePicker';
export { LmRangePicker } from './dates/LmRangePicker';
export { LmTimePicker } from './dates/LmTimePicker';
export { LmDropdown } from './dropdown/LmDropdown';
export { LmForm } from './form/LmForm';
export { LmFormItem } from './form/LmFormItem';
export { LmInput } from './input/LmInput';
export { LmInputNumber } from './input/LmInputNumber';
export { CustomScrollbar } from './layout/CustomScrollbar';
export { LmCollapse } from './layout/LmCollapse';
export { LmDivider } from './layout/LmDivider';
export { LmMessage } from './message/LmMessage';
export { LmMobilePopup } from './mobile/LmMobilePopup';
export { LmMobileSelect } from './mobile/LmMobileSelect';
export { LmModal } from './modal/LmModal';
export { LmPopover } from './popover/LmPopover';
export { LmTooltip } from './popover/LmTooltip';
export { BasicModal } from './report/BasicModal';
export {
  bindClickoutside,
  bindTouch,
  REPORT_PREFIX as cssPrefix,
  SHEET_UI_POPUP_CLS,
  unbindClickoutside,
} from './report/dom';
export { LmSelect as ReportSelect } from './report/LmSelect';
export { LmSelect } from './select/LmSelect';
export { LmSlider } from './slider/LmSlider';
export { LmTabs } from './tabs/LmTabs';
export { LmTree } from './tree/LmTree';
export { LmTreeSelect } from './tree-select/LmTreeSelect';
