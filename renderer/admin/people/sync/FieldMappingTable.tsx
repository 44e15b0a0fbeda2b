/*
 * Draws one row for each user field with a select for the source field that fills it. The table
 * keeps no state: it shows the mapping it is given and hands every change to its owner as a new
 * mapping.
 */
import { Select, Table } from 'antd';
import { useTranslation } from 'react-i18next';

/**
 * `as const` keeps the literal names, from which the translation keys are built and which `keyOf`
 * accepts.
 */
const USER_FIELDS = [
  'username',
  'realname',
  'password',
  'passwordType',
  'mobile',
  'email',
  'departments',
  'roles',
  'status',
] as const;
/** The one field whose key is not its name. */
const keyOf = (name: (typeof USER_FIELDS)[number]) => (name === 'passwordType' ? 'password_type' : name);

type Mapping = Record<string, string | undefined>;

interface FieldMappingTableProps {
  /** User fields with the source field that fills each. */
  value?: Mapping;
  onChange?(mapping: Mapping): void;
  options: { value: string; label: string }[];
}

export function FieldMappingTable({ value = {}, onChange, options }: FieldMappingTableProps) {
  const { t } = useTranslation('pages/userManagement');
  return (
    <Table
      size="small"
      bordered
      pagination={false}
      rowHoverable={false}
      dataSource={USER_FIELDS.map((name) => ({ key: keyOf(name), label: t(`field.${name}`) }))}
      columns={[
        { title: t('mapping.userTableField'), dataIndex: 'label', width: 200 },
        {
          title: t('mapping.mappingField'),
          // The other entries are copied along: {username: 'a'} with 'b' chosen for password_type
          // becomes {username: 'a', password_type: 'b'}. Clearing leaves the key with the value
          // undefined.
          render: (_value, { key, label }) => (
            <Select
              allowClear
              variant="borderless"
              aria-label={label}
              style={{ width: '100%' }}
              placeholder={t('mapping.selectMappingField')}
              options={options}
              value={value[key]}
              onChange={(source) => onChange?.({ ...value, [key]: source })}
            />
          ),
        },
      ]}
    />
  );
}
