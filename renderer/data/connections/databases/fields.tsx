import { UnorderedListOutlined } from '@ant-design/icons';
import { AutoComplete, Button, Form, Input, Select, Space } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { type DatabaseConnection, getDatabases } from '../../../services/datasource';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import type { Dependency } from '../../../shell/ui/form/dependencies';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { DatabaseIcon } from './DatabaseIcon';
import { type ConnectionForm, EDIT_PASSWORD_MASK, type SettingName, settingsOf, testRequest } from './request';
import { API_SERVICE, DATABASE_TYPES, databaseType, ODBC } from './types';

interface FieldsOptions {
  t: Say<['pages/dataConnection', 'common']>;
  /** The record that is edited; absent for a new one. */
  stored?: DatabaseConnection;
  /** Business software that the user may mean. */
  softwares: string[];
}

/** Shown for the types that ask for this setting; those of ODBC depend on who writes the connection string. */
function dependencyOf(name: SettingName, types: readonly number[]): Dependency {
  const asks = (code: number, isOwnString = false) => settingsOf(code, isOwnString).includes(name);
  const others = types.filter((code) => code !== ODBC && asks(code));
  const isOdbc = { field: 'ds_type', value: ODBC };
  return {
    logicType: 'or',
    conditionGroups: [
      { field: 'ds_type', operator: 'in', value: others },
      ...(asks(ODBC, true) ? [[isOdbc, { field: 'odbc_cus_config', value: true }]] : []),
      ...(asks(ODBC) ? [[isOdbc, { field: 'odbc_cus_config', operator: 'not_equals', value: true }]] : []),
    ],
  };
}

export function connectionFields({ t, stored, softwares }: FieldsOptions): SettingsField<ConnectionForm>[] {
  const required = (message: string) => [{ required: true, whitespace: true, message }];
  const known = DATABASE_TYPES.map(({ code }) => code);
  const types = stored ? [...known, stored.ds_type] : known; // a newer server has others
  const showsFor = (name: SettingName) => dependencyOf(name, types);
  return [
    { name: 'name', label: t('fields.name'), rules: required(t('required.name')), extraProps: { maxLength: 100 } },
    { name: 'ds_type', label: t('fields.type'), type: 'custom', customRender: () => <TypeSelect /> },
    {
      name: 'odbc_cus_config',
      label: t('fields.odbcOwnString'),
      type: 'switch',
      dependency: showsFor('odbc_cus_config'),
    },
    {
      name: 'odbc_conn_str',
      label: t('fields.odbcString'),
      type: 'textarea',
      rules: required(t('required.odbcString')),
      extraProps: { rows: 4, placeholder: 'Driver={SQL Server};Server=…;Database=…;UID=…;PWD=…' },
      dependency: showsFor('odbc_conn_str'),
    },
    { name: 'odbc_driver', label: t('fields.odbcDriver'), dependency: showsFor('odbc_driver') },
    {
      name: 'host',
      label: t('fields.host'),
      type: 'custom',
      rules: required(t('required.host')),
      customRender: () => <HostInput />,
      dependency: showsFor('host'),
    },
    {
      name: 'port',
      label: t('fields.port'),
      type: 'custom',
      rules: [{ pattern: /^\s*\d{0,5}\s*$/, message: t('required.port') }],
      customRender: () => <PortInput />,
      dependency: showsFor('port'),
    },
    {
      name: 'username',
      label: t('fields.username'),
      extraProps: { autoComplete: 'off' },
      dependency: showsFor('username'),
    },
    {
      name: 'password',
      label: t('fields.password'),
      // Empty until the user types: the mask only says that there is a stored one.
      placeholder: stored ? EDIT_PASSWORD_MASK : undefined,
      extraProps: { type: 'password', autoComplete: 'new-password', allowClear: true },
      dependency: showsFor('password'),
    },
    { name: 'auth_source', label: t('fields.authSource'), placeholder: 'admin', dependency: showsFor('auth_source') },
    {
      name: 'db_name',
      label: t('fields.database'),
      type: 'custom',
      customRender: () => <DatabaseInput stored={stored} />,
      dependency: showsFor('db_name'),
    },
    { name: 'charset', label: t('fields.charset'), placeholder: 'utf8', dependency: showsFor('charset') },
    {
      name: 'soft_version',
      label: t('fields.software'),
      type: 'custom',
      customRender: () => <AutoComplete allowClear options={softwares.map((value) => ({ value }))} />,
    },
    { name: 'note', label: t('fields.note'), type: 'textarea', extraProps: { rows: 2, maxLength: 500 } },
  ];
}

interface ControlProps {
  id?: string;
  value?: never;
  onChange?(value: unknown): void;
}

function TypeSelect(props: ControlProps) {
  const { t } = useTranslation('pages/dataConnection');
  return (
    <Select
      {...props}
      showSearch={{ optionFilterProp: 'title' }}
      options={DATABASE_TYPES.map(({ code, key }) => ({
        value: code,
        title: t(key),
        label: (
          <span className="yqt-database-name">
            <DatabaseIcon type={code} />
            {t(key)}
          </span>
        ),
      }))}
    />
  );
}

const useChosenType = () => Form.useWatch('ds_type', Form.useFormInstance()) as number | undefined;

function HostInput(props: ControlProps) {
  return <Input {...props} placeholder={useChosenType() === API_SERVICE ? 'https://…' : undefined} />;
}

function PortInput(props: ControlProps) {
  return <Input {...props} placeholder={databaseType(useChosenType())?.port?.toString()} />;
}

/** A database by its name, or chosen from those that the server lists. */
function DatabaseInput({ stored, ...props }: ControlProps & { stored?: DatabaseConnection }) {
  const { t } = useTranslation('pages/dataConnection');
  const form = Form.useFormInstance<ConnectionForm>();
  const [names, setNames] = useState<string[]>([]);
  const [isOpen, setOpen] = useState(false);
  const [busy, list] = useSingleRun(async () => {
    try {
      const { dbs = [] } = await getDatabases(testRequest(form.getFieldsValue(true), stored));
      setNames(dbs);
      setOpen(dbs.length > 0);
    } catch {
      setNames([]); // the HTTP client has told the user
    }
  });
  return (
    <Space.Compact block>
      <AutoComplete
        {...props}
        open={isOpen && names.length > 0}
        onOpenChange={setOpen}
        options={names.map((value) => ({ value }))}
      />
      <Button icon={<UnorderedListOutlined />} loading={busy} onClick={() => void list()}>
        {t('listDatabases')}
      </Button>
    </Space.Compact>
  );
}
