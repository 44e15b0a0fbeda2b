/*
 * Edits the layout values kept on the schema itself: label position, label width and number of
 * columns. Each control reads from the store's schema and sends its change through
 * updateGlobalSettings, so the component keeps no state of its own. Only the label width is sent
 * as typing.
 */
import { Form, Radio, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { recordOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { useBuilderActions, useBuilderStore } from '../store';

const COLUMNS = [1, 2, 3, 4] as const;

/** How the whole form is laid out. */
export function FormSettingsForm() {
  const { t } = useTranslation('pages/formDesigner');
  const schema = useBuilderStore((state) => state.schema);
  const { updateGlobalSettings } = useBuilderActions();
  // The other entries of this record are spread back when the columns change, so they are not
  // lost.
  const meta = recordOf(schema['x-meta-build']);
  // The designer's own number wins: 3 there and a column of 2 shows 3. Without it a column of "2"
  // becomes 2, and a missing, zero or unreadable one becomes 1. Changing the choice writes both
  // places, or the old number would go on winning here.
  const column =
    typeof meta.designerDefaultColumn === 'number' ? meta.designerDefaultColumn : Number(schema.column) || 1;
  // An emptied label width arrives as null and is stored as undefined; a stored width that is not
  // a number shows as empty.
  return (
    <Form layout="vertical">
      <Form.Item label={t('setting.display_type')}>
        <Select
          value={schema.displayType as string}
          onChange={(displayType) => updateGlobalSettings({ displayType })}
          options={[
            { value: 'row', label: t('setting.row') },
            { value: 'column', label: t('setting.column') },
          ]}
        />
      </Form.Item>
      <Form.Item label={t('setting.label_width')}>
        <NumberInput
          min={40}
          max={400}
          style={{ width: '100%' }}
          suffix="px"
          value={typeof schema.labelWidth === 'number' ? schema.labelWidth : null}
          onChange={(labelWidth) => updateGlobalSettings({ labelWidth: labelWidth ?? undefined }, { isTyping: true })}
        />
      </Form.Item>
      <Form.Item label={t('setting.form_layout')}>
        <Radio.Group
          block
          optionType="button"
          buttonStyle="solid"
          value={column}
          options={COLUMNS.map((value) => ({ value, label: t(`setting.col_${value}`) }))}
          onChange={({ target: { value } }) =>
            updateGlobalSettings({ column: value, 'x-meta-build': { ...meta, designerDefaultColumn: value } })
          }
        />
      </Form.Item>
    </Form>
  );
}
