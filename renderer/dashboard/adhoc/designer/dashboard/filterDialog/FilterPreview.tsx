import { Checkbox, DatePicker, Input, Radio, Select, Slider, Spin } from 'antd';
import { useTranslation } from 'react-i18next';
import { isGiven } from '../../../../../kernel/records';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';
import type { FilterEditor } from '../../../filters/editor';
import type { FieldValues } from './useFieldValues';

/** So many values show what a list looks like. */
const SHOWN = 6;

/** A control that looks like the one that is being set up. */
export function FilterPreview({ editor, values, isLoading, hasFailed }: FieldValues & { editor: FilterEditor }) {
  const { t } = useTranslation('pages/adHocDashboard');
  if (hasFailed) return <p className="yqt-adhoc-filter-preview">{t('valuesNotLoaded')}</p>;
  return (
    <div className="yqt-adhoc-filter-preview">
      <Spin spinning={isLoading}>
        <Control editor={editor} values={values} />
      </Spin>
    </div>
  );
}

function Control({ editor, values }: { editor: FilterEditor; values: readonly unknown[] }) {
  const { t } = useTranslation('pages/adHocDashboard');
  const { presentation, selectionMode, valueSource, customOptions, placeholder, min, max } = editor;
  // Values become text on both paths, so the number 5 and the text "5" end up as the same option
  // value. Loaded values that isGiven rejects are dropped first.
  const options =
    valueSource === 'custom'
      ? customOptions.map(({ name, value }) => ({ label: name, value: String(value) }))
      : values.filter(isGiven).map((value) => ({ label: String(value), value: String(value) }));
  const isMultiple = selectionMode === 'multiple';
  switch (presentation) {
    case 'input':
      return <Input placeholder={placeholder} aria-label={t('preview')} />;
    case 'dropdown':
    case 'selectorDropdown':
      return (
        <Select
          virtual
          allowClear
          aria-label={t('preview')}
          placeholder={t('pleaseSelect')}
          mode={isMultiple ? 'multiple' : undefined}
          options={options}
        />
      );
    case 'panel':
    case 'selectorPanel':
    case 'list':
    case 'selectorRadio': {
      const Group = isMultiple ? Checkbox.Group : Radio.Group;
      // A list of ten values shows the first six here, while the dropdown above gets all of them.
      return <Group options={options.slice(0, SHOWN)} />;
    }
    case 'numberSlider':
      // The slider has a fixed scale and start; min and max of the editor play no part in it.
      return <Slider min={0} max={100} defaultValue={50} />;
    case 'numberRange':
      return (
        <span className="yqt-adhoc-filter-range">
          <NumberInput value={min} aria-label={t('least')} /> {t('to')}{' '}
          <NumberInput value={max} aria-label={t('most')} />
        </span>
      );
    case 'dateRange':
      return <DatePicker.RangePicker />;
    default:
      return <DatePicker placeholder={t('pleaseSelectDate')} />;
  }
}
