/*
 * Draws the basic, source and mapping steps of the import editor. Most fields are bound to the
 * form by the name of their Form.Item, while changes that affect other fields go through the
 * mapping object, which clears or rereads what no longer fits. The steps get the current values as
 * a prop and use them to choose what to draw. SourceStep picks a panel by type and app_type, and
 * MappingStep changes its table field with sheet_type and its key field with update_type.
 */
import { Form, Input, Radio, Result, Select, Spin, Switch } from 'antd';
import { useTranslation } from 'react-i18next';
import { ETL } from '../../../../contracts/jobs';
import type { Id } from '../../../../contracts/widget';
import type { DatasourceSummary } from '../../../../services/datasource';
import { getAvailableExternalConnections } from '../../../../services/externalConnection';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { ScheduleFields } from '../../../../shell/ui/schedule/ScheduleFields';
import { BaisonE3ConfigPanel } from '../source/BaisonE3ConfigPanel';
import { CustomConfigPanel } from '../source/CustomConfigPanel';
import { PmqConfigPanel } from '../source/PmqConfigPanel';
import { SqlSource } from '../source/SqlSource';
import { WorkbookSource } from '../source/WorkbookSource';
import { WxConfigPanel } from '../source/WxConfigPanel';
import { FieldMappingTable } from './FieldMappingTable';
import { EXISTING_TABLE, type ImportForm } from './record';
import type { Mapping } from './useMapping';

interface StepProps {
  /** Undefined while the import is read. */
  values: ImportForm | undefined;
  mapping: Mapping;
}

/**
 * The default covers a list that is still loading: the select then simply has no options.
 */
const optionsOf = (list: readonly { id: Id; name: string }[] = []) =>
  list.map(({ id, name }) => ({ value: id, label: name }));

interface BasicStepProps extends StepProps {
  warehouses: { value?: readonly { id: Id; name: string }[]; loading: boolean };
}

/** Its name, where its rows go, and when it runs. */
export function BasicStep({ values, mapping, warehouses }: BasicStepProps) {
  const { t } = useTranslation(['pages/dataGovernance', 'common']);

  // The warehouse select has no form name, so a choice isn't stored by itself. It shows
  // values.etl_db, and the old warehouse stays selected if the question is cancelled.
  function changeWarehouse(next: Id): void {
    const apply = () => mapping.changeWarehouse(next);
    // Changing the warehouse clears the table and its mapping, so the question is asked once at
    // least one column has a target. With no columns the change applies at once.
    if (!values?.columns?.some(({ name }) => name)) apply();
    else
      showConfirm({
        title: t('dataGovernance.genghuancangku'),
        content: t('dataGovernance.genghuancangkutishi'),
        okText: t('dataGovernance.genghuan'),
        onOk: apply,
      });
  }

  return (
    <>
      <Form.Item
        name="name"
        label={t('common:job.name')}
        rules={[{ required: true, whitespace: true, message: t('dataGovernance.missing.name') }]}
      >
        <Input maxLength={100} />
      </Form.Item>
      <Form.Item name="note" label={t('common:job.note')}>
        <Input.TextArea rows={2} maxLength={500} />
      </Form.Item>
      <Form.Item label={t('dataGovernance.shujucangku')} required htmlFor="etl_db">
        <Select
          id="etl_db"
          value={values?.etl_db}
          loading={warehouses.loading}
          placeholder={t('dataGovernance.missing.warehouse')}
          options={optionsOf(warehouses.value)}
          onChange={changeWarehouse}
        />
      </Form.Item>
      <Form.Item name="schedule" label={t('dataGovernance.renwuzhixingfangshi')}>
        <ScheduleFields />
      </Form.Item>
      <Form.Item name="activate" label={t('common:job.enabled')} valuePropName="checked" layout="horizontal">
        <Switch />
      </Form.Item>
    </>
  );
}

interface SourceStepProps extends StepProps {
  connections: DatasourceSummary[] | undefined;
}

/** What it reads. */
export function SourceStep({ values, mapping, connections }: SourceStepProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const { source } = mapping;
  // canRead is false while the values are undefined, so this notice also stands in during loading.
  if (!mapping.canRead || !values) return <Result status="info" title={t('dataGovernance.yuanbukebianji')} />;
  const { type, app_type, columns = [] } = values;
  if (type === ETL.sql) return <SqlSource connections={connections} source={source} />;
  if (type === ETL.workbook) return <WorkbookSource source={source} />;
  if (type === ETL.code) return <CustomConfigPanel source={source} />;
  // The types handled above have returned, so what is left is drawn as an application. An app_type
  // other than 24 and 223, undefined included, gets WxConfigPanel.
  return (
    <>
      <ApplicationSelect />
      {app_type === 24 && <PmqConfigPanel />}
      {app_type === 223 && <BaisonE3ConfigPanel source={source} />}
      {app_type !== 24 && app_type !== 223 && <WxConfigPanel appType={app_type!} columns={columns} />}
    </>
  );
}

/**
 * A component of its own, so the applications are loaded only where this select is drawn, and its
 * hooks stay clear of the early returns in SourceStep.
 */
function ApplicationSelect() {
  const { t } = useTranslation('pages/dataGovernance');
  const { value, loading } = useLoaded('applications', () => getAvailableExternalConnections());
  // Connections of type mcp_server can't be chosen as a source.
  const applications = value?.filter(({ connection_type }) => connection_type !== 'mcp_server');
  return (
    <Form.Item
      name="app"
      label={t('dataGovernance.yingyong')}
      rules={[{ required: true, message: t('dataGovernance.qingxuanzeyingyong') }]}
    >
      <Select showSearch={{ optionFilterProp: 'label' }} loading={loading} options={optionsOf(applications)} />
    </Form.Item>
  );
}

/** Which column of its table each column fills, and what becomes of the rows that are there. */
export function MappingStep({ values, mapping }: StepProps) {
  const { t } = useTranslation('pages/dataGovernance');
  // The empty object lets the step draw before the values are there; the table name is then a text
  // input and no key field appears.
  const { sheet_type, sheet_name, update_type, columns = [] } = values ?? {};
  // FieldMappingTable gets its value and onChange from the Form.Item named columns. The position
  // of each update_type option is its stored value, 0 to 2, so reordering them would change what
  // saved imports mean. Values 1 and 2 need a key, which is held as one string: 'city,day' is
  // shown as two choices and joined again on change. Splitting '' gives one empty entry, which
  // filter(Boolean) removes. The key is chosen from target names, so columns without a target
  // aren't offered.
  return (
    <>
      <Form.Item name="sheet_type" label={t('dataGovernance.jiancangfangshi')}>
        <Radio.Group
          options={[
            { value: 0, label: t('dataGovernance.zidongjianbiao') },
            { value: EXISTING_TABLE, label: t('dataGovernance.pipeimubiaobiao') },
          ]}
          onChange={mapping.changeKind}
        />
      </Form.Item>
      <Form.Item
        name="sheet_name"
        label={t('dataGovernance.cangkubiaoming')}
        rules={[{ required: true, whitespace: true, message: t('dataGovernance.missing.table') }]}
      >
        {sheet_type === EXISTING_TABLE ? (
          <Select
            showSearch
            notFoundContent={mapping.isReadingTables ? <Spin size="small" /> : undefined}
            options={tableOptions(mapping.tables, sheet_name, (name) => t('dataGovernance.yishixiao', { name }))}
            onOpenChange={(isOpen) => isOpen && mapping.loadTables()}
            onSelect={mapping.changeTable}
          />
        ) : (
          <Input maxLength={100} />
        )}
      </Form.Item>
      <Form.Item name="columns" label={t('dataGovernance.ziduanyinghe')}>
        <FieldMappingTable
          targets={mapping.targets}
          isAutomatic={mapping.isAutomatic}
          onAutomatic={mapping.setAutomatic}
          isRefreshing={mapping.source.isReading}
          onRefresh={mapping.refresh}
        />
      </Form.Item>
      <Form.Item name="update_type" label={t('dataGovernance.shujugengxinfs')}>
        <Radio.Group
          options={(['wanquangengxin', 'bufengengxin', 'zhujiansuijiagengxin'] as const).map((key, value) => ({
            value,
            label: t(`dataGovernance.${key}`),
          }))}
        />
      </Form.Item>
      {Boolean(update_type) && (
        <Form.Item
          name="primary_key"
          label={t(update_type === 1 ? 'dataGovernance.tihuanyiju' : 'dataGovernance.zhujian')}
          getValueProps={(value?: string) => ({ value: value?.split(',').filter(Boolean) ?? [] })}
          getValueFromEvent={(names: string[]) => names.join()}
          rules={[{ required: true, message: t('dataGovernance.missing.key') }]}
        >
          <Select
            mode="multiple"
            options={columns.filter(({ name }) => name).map(({ name }) => ({ value: name, label: name }))}
          />
        </Form.Item>
      )}
    </>
  );
}

/** A table that is gone stays chosen, and says so. */
function tableOptions(
  tables: readonly string[] | undefined,
  chosen: string | undefined,
  gone: (name: string) => string,
) {
  const known = (tables ?? []).map((name) => ({ value: name, label: name, disabled: false }));
  // While the tables are unknown, nothing can be said about the chosen one, so it isn't marked as
  // gone.
  if (!chosen || !tables || tables.includes(chosen)) return known;
  // With tables a and b and dw chosen, the list is dw, a, b. The entry for dw is disabled: it
  // explains the current value but can't be picked again.
  return [{ value: chosen, label: gone(chosen), disabled: true }, ...known];
}
