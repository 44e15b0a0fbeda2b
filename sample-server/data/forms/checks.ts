/*
 * Defines a device check form together with its 45 sample records, which point at rows of the
 * device form. Building the records first builds the device rows, then ties a drawn device number
 * to its row so that code, id and name agree. The limits in the schema and the formulas in the
 * generator are separate, so a change to one needs a look at the other.
 */
import { repeatable } from '../../random';
import { dayText } from '../../store/tables';
import { deviceForm } from './devices';
import { picture, type SampleForm } from './sampleForm';

/**
 * Feeds both the options of the problems field and the sample records, so each stored problem is
 * also an option.
 */
const ITEMS = ['外观清洁', '润滑油位', '紧固件', '电气线路', '安全防护', '运行声音'];

/** The id of a device's record; checks refer to the newest ones. */
const DEVICE = 7_030_000;

export const checkForm: SampleForm = {
  id: 702,
  name: '设备点检表',
  sheet: 1702,
  sentAsText: true,
  schema: {
    type: 'object',
    title: '设备点检表',
    displayType: 'column',
    column: 2,
    properties: {
      device: {
        type: 'string',
        title: '设备',
        widget: 'select',
        required: true,
        props: {
          showSearch: true,
          placeholder: '从设备台账选择',
          optionSourceConfig: {
            sourceType: 'form',
            relatedFormId: 703,
            relatedFormFieldId: 'code',
            relatedFormLabelFieldId: 'name',
          },
        },
      },
      ledger: {
        type: 'object',
        widgetType: 'field',
        title: '台账记录',
        widget: 'linkedFormPicker',
        props: { linkedForm: { formId: 703, displayField: 'name', displayFields: ['code', 'name', 'state'] } },
      },
      inspector: {
        type: 'string',
        title: '点检人',
        widget: 'employeePicker',
        'x-meta-build': { defaultValueBuild: { mode: 'quick', quickPreset: 'currentUser' } },
      },
      date: {
        type: 'string',
        title: '点检日期',
        widget: 'date',
        format: 'date',
        required: true,
        'x-meta-build': { defaultValueBuild: { mode: 'custom', text: '$today' } },
      },
      time: { type: 'range', title: '点检时段', widget: 'timeRange', format: 'HH:mm', props: { format: 'HH:mm' } },
      next_time: { type: 'string', title: '下次点检', widget: 'date', format: 'dateTime' },
      problems: {
        type: 'array',
        title: '异常项目（最多 3 项）',
        widget: 'checkboxes',
        enum: ITEMS,
        max: 3,
        cellSpan: 2,
      },
      cleanliness: { type: 'number', title: '清洁评分', widget: 'rate', props: { showText: true } },
      load: { type: 'number', title: '负载（%）', widget: 'slider', min: 0, max: 100, props: { showInput: true } },
      wear: { type: 'string', title: '磨损程度', widget: 'percentSlider', step: 5 },
      photos: {
        type: 'array',
        title: '现场照片',
        widget: 'imageUpload',
        cellSpan: 2,
        props: {
          maxCount: 6,
          maxSize: 20,
          watermark: true,
          watermarkItems: ['time', 'latlng', 'submitter'],
          compress: true,
          quality: 80,
        },
      },
    },
  },
  records(now) {
    const next = repeatable(702);
    // Only the names are read from these rows, so one call before the loop serves all the checks.
    const devices = deviceForm.records(now);
    return Array.from({ length: 45 }, (_, age) => {
      // Draws from 0 up to 1 give 4981 to 5000. Device rows count down from 5000, so number 4990
      // sits at index 5000 - 4990 = 10 and gets the id 7034990.
      const number = 5000 - Math.floor(next() * 20);
      // The filter draws once for each item before the cut, so the number of draws per record
      // stays fixed. The cut matches the field's max: hits on items 1, 3, 4 and 6 keep 1, 3 and 4.
      const problems = ITEMS.filter(() => next() < 0.2).slice(0, 3);
      // At age 10 the day offsets are -10 for the check and 20 for the next one, 30 apart. Without
      // problems the photos key is absent, not an empty list.
      return {
        device: `SB-${String(number).padStart(5, '0')}`,
        ledger: { id: String(DEVICE + number), name: devices[devices.length - number]?.name },
        inspector: String(107 + (age % 4)),
        date: dayText(now, -age),
        time: [`0${8 + (age % 2)}:00`, `0${8 + (age % 2)}:30`],
        next_time: `${dayText(now, 30 - age)} 08:30:00`,
        problems,
        cleanliness: 3 + (age % 3),
        load: Math.round(next() * 100),
        wear: `${5 * Math.floor(next() * 20)}%`,
        ...(problems.length ? { photos: [picture(`点检-${age + 1}`, '现场照片')] } : {}),
      };
    });
  },
};
