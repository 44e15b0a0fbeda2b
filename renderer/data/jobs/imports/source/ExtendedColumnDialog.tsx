/*
 * Edits one extended column of a workbook import in a form dialog. The settings of the column are
 * laid flat beside its other values while it is edited, and save folds them back into setting
 * before it hands the column to onSave. The custom controls watch the whole draft through
 * useDraft, so the type, the input style and the associated table steer what the others offer. The
 * input style is always derived with styleOf, both for display and for saving.
 */
import { Form, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn, ExtendedSetting } from '../../../../contracts/jobs';
import { FieldType, type Id } from '../../../../contracts/widget';
import { getColmunById, getSimplelist } from '../../../../services/datasheet';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../../shell/ui/form/FormModal';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { typeChoices } from '../TypeSelect';
import { ExtendedValue, USER_TABLE } from './ExtendedValue';

interface ExtendedColumnDialogProps {
  open: boolean;
  /** The column that is edited; absent for a new one. */
  edited?: EtlColumn;
  /**
   * The columns that a new name is compared with. When one is edited, it has to be the same object
   * as in this list, because save leaves it out by identity.
   */
  columns: readonly EtlColumn[];
  onSave(column: EtlColumn): void;
  onClose(): void;
}

/** Its settings stand beside the rest. */
type Draft = Omit<EtlColumn, 'setting'> & ExtendedSetting;

const NEW_COLUMN = {
  o_name: '',
  data_type: FieldType.text,
  default_type: 1,
  default_value: '',
  data_style: 1,
} as const;

/**
 * A date has style 3 whatever is stored. Otherwise 2 stays 2 and anything else becomes 1, so a
 * column changed from date to text falls from 3 back to 1.
 */
const styleOf = ({ data_type, data_style }: Partial<Draft>) =>
  data_type === FieldType.date ? 3 : data_style === 2 ? 2 : 1;

/** A column that the workbook lacks: its value comes into every row that is imported. */
export function ExtendedColumnDialog({ open, edited, columns, onSave, onClose }: ExtendedColumnDialogProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  // The stored setting is spread last and wins over the two defaults, which fill in for columns
  // saved without them.
  const formData = useMemo((): Partial<Draft> => {
    if (!edited) return NEW_COLUMN;
    const { setting, ...column } = edited;
    return { ...column, data_style: 1, promptBox: '关联数据表', ...setting };
  }, [edited]);
  const fields = useMemo((): SettingsField<Draft>[] => {
    const isFixed = { field: 'default_type', value: 1 };
    // The table and its field matter just for a fixed value that is picked from a list, and a date
    // has its own picker.
    const isChosen = [
      isFixed,
      { field: 'data_style', value: 2 },
      { field: 'data_type', operator: 'not_equals', value: FieldType.date },
    ];
    return [
      {
        name: 'o_name',
        label: t('dataGovernance.ziduanmingcheng'),
        rules: [{ required: true, whitespace: true, message: t('dataGovernance.qingshuruziduanmingcheng') }],
      },
      { name: 'data_type', label: t('dataGovernance.shujuleixing'), type: 'select', options: typeChoices(t) },
      {
        name: 'default_type',
        label: t('dataGovernance.zhifangshi'),
        type: 'radio',
        options: [
          { value: 1, label: t('dataGovernance.gudingzhi') },
          { value: 2, label: t('dataGovernance.meicishuru') },
        ],
      },
      {
        name: 'data_style',
        label: t('dataGovernance.shurufangshi'),
        type: 'custom',
        dependency: { condition: isFixed },
        customRender: () => <StyleChoice />,
      },
      {
        name: 'associated_datatable',
        label: t('dataGovernance.guanlianshujubiao'),
        type: 'custom',
        dependency: { conditions: isChosen },
        customRender: () => <TableChoice />,
      },
      {
        name: 'associated_data',
        label: t('dataGovernance.guanlianziduan'),
        type: 'custom',
        dependency: { conditions: isChosen },
        customRender: () => <FieldChoice />,
      },
      { name: 'promptBox', label: t('dataGovernance.tishiwenzi') },
      {
        name: 'default_value',
        label: t('dataGovernance.morenzhi'),
        type: 'custom',
        customRender: () => <DefaultValue />,
      },
    ];
  }, [t]);

  // The name is trimmed before the comparison, so " City " clashes with City. A clash returns
  // false without saving or closing.
  function save({ o_name, default_value, ...rest }: Draft): boolean {
    const name = o_name.trim();
    if (columns.some((column) => column.o_name === name && column !== edited)) {
      message.error(t('dataGovernance.leimingyicunzai'));
      return false;
    }
    const value = default_value ?? '';
    // Takes the settings out of the rest, so that they are stored under setting alone and not on
    // the column a second time.
    const { data_style: _style, associated_datatable, associated_data, promptBox, ...column } = rest;
    // A name that differs from o_name is kept; one that was equal follows the new title. With both
    // at City, a change to Town renames both, while a column City named c_1 becomes Town and stays
    // c_1. The default goes into value as well, with an empty string for a missing one.
    onSave({
      ...column,
      o_name: name,
      name: edited && edited.name !== edited.o_name ? edited.name : name,
      produce_type: 4,
      setting: { data_style: styleOf(rest), associated_datatable, associated_data, promptBox },
      default_value: value,
      value,
    });
    message.success(t(edited ? 'dataGovernance.gengxinchenggong' : 'dataGovernance.tianjiachenggong'));
    onClose();
    return true;
  }

  return (
    <FormModal<Draft>
      open={open}
      title={t(edited ? 'dataGovernance.bianjikuozhanlie' : 'dataGovernance.tianjiakuozhanlie')}
      fields={fields}
      formData={formData}
      onOk={save}
      onCancel={onClose}
    />
  );
}

/**
 * All optional, because customRender creates the controls without props; id, value and onChange
 * have to be handed in by the form.
 */
interface ControlProps {
  id?: string;
  value?: never;
  onChange?(value: unknown): void;
}

/**
 * Selects all values, and preserve includes those whose field is not on the screen, such as the
 * style while its control is hidden. The result can still be undefined, which the callers allow
 * for.
 */
const useDraft = () => Form.useWatch((draft: Draft) => draft, { form: Form.useFormInstance(), preserve: true });

/** A date is always picked. */
function StyleChoice({ value, ...control }: ControlProps) {
  const { t } = useTranslation('pages/dataGovernance');
  // Follows the type in the draft, so the choices change as soon as another type is picked.
  const isDate = useDraft()?.data_type === FieldType.date;
  const styles = isDate
    ? ([[3, 'riqixuanze']] as const)
    : ([
        [1, 'shoudongshuru'],
        [2, 'xialadanxuan'],
      ] as const);
  // The shown value is derived and the form is not touched: after a change to date it may still
  // hold 1 while 3 is displayed. That is why save calls styleOf again.
  return (
    <Select
      {...control}
      value={styleOf({ data_type: isDate ? FieldType.date : FieldType.text, data_style: value })}
      options={styles.map(([code, key]) => ({ value: code, label: t(`dataGovernance.${key}`) }))}
    />
  );
}

/**
 * Takes onChange out of the control props, since its own handler has more to do than pass the
 * table on. The user table is put first and filtered out of the loaded sheets, so it cannot be
 * listed twice.
 */
function TableChoice({ onChange, ...control }: ControlProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const form = Form.useFormInstance();
  const { value: sheets = [], loading } = useLoaded('sheets', () => getSimplelist({ type: 1 }));
  return (
    <Select
      {...control}
      allowClear
      loading={loading}
      showSearch={{ optionFilterProp: 'label' }}
      options={[
        { value: USER_TABLE, label: t('dataGovernance.xitongyonghubiao') },
        ...sheets.filter(({ id }) => id !== USER_TABLE).map(({ id, name }) => ({ value: id, label: name })),
      ]}
      onChange={(table: Id | undefined) => {
        // The chosen field belongs to the former table, so it is emptied before the new table is
        // reported.
        form.setFieldValue('associated_data', undefined);
        onChange?.(table);
      }}
    />
  );
}

function FieldChoice(control: ControlProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const table = useDraft()?.associated_datatable;
  // The user table is not looked up by its id; its two fields are the fixed ones below.
  const { value: sheet, loading } = useLoaded(table === USER_TABLE ? undefined : table, getColmunById);
  const users = [
    { value: 'username', label: t('dataGovernance.yonghuming') },
    { value: 'real_name', label: t('dataGovernance.zhenshixingming') },
  ];
  // The value that is stored is o_name, while the user sees name.
  const fields = sheet?.columns.map(({ o_name, name }) => ({ value: o_name, label: name }));
  return <Select {...control} loading={loading} options={table === USER_TABLE ? users : fields} />;
}

/**
 * Builds a passing column from the unsaved draft, so the input for the default value follows the
 * style and table chosen at this moment. The style goes through styleOf here too, which gives a
 * date its picker before anything is saved.
 */
function DefaultValue(control: ControlProps) {
  const draft: Partial<Draft> = useDraft() ?? {};
  return <ExtendedValue {...control} column={{ o_name: '', setting: { ...draft, data_style: styleOf(draft) } }} />;
}
