import { Form, Input, Radio, Result, Select, Spin, Switch } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate, useParams, useSearchParams } from 'react-router';
import { ETL, type EtlColumn } from '../../../../contracts/jobs';
import type { Id } from '../../../../contracts/widget';
import { scheduleText, writeSchedule } from '../../../../kernel/schedule';
import { getDatasource } from '../../../../services/datasource';
import { addEtlTask, getEtlTaskById, getWarehouses, updateEtlTask } from '../../../../services/etlTask';
import { getAvailableExternalConnections } from '../../../../services/externalConnection';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { ScheduleFields } from '../../../../shell/ui/schedule/ScheduleFields';
import { JobEditor } from '../../parts/JobEditor';
import { resultTag } from '../../parts/jobColumns';
import { useJobEditor } from '../../parts/useJobEditor';
import { canChangeSource, getTaskTypeName } from '../kinds';
import { AdvancedConfigPanel } from '../source/AdvancedConfigPanel';
import { BaisonE3ConfigPanel } from '../source/BaisonE3ConfigPanel';
import { CustomConfigPanel } from '../source/CustomConfigPanel';
import { isExtended, mapColumns } from '../source/columns';
import { PmqConfigPanel } from '../source/PmqConfigPanel';
import { SqlSource } from '../source/SqlSource';
import { subjectOf, useSource } from '../source/useSource';
import { WorkbookSource } from '../source/WorkbookSource';
import { WxConfigPanel } from '../source/WxConfigPanel';
import { FieldMappingTable } from './FieldMappingTable';
import { type ImportForm, importForm, importRecord, joinColumns, missingIn, newImport, STEPS } from './record';
import { useWarehouse } from './useWarehouse';
import '../imports.css';

const NO_COLUMNS: EtlColumn[] = [];
const optionsOf = (list: readonly { id: Id; name: string }[] = []) =>
  list.map(({ id, name }) => ({ value: id, label: name }));

/** Makes or changes an import: what it reads, where its rows go, and when. */
export default function EtlTaskDetail() {
  const { id = 'new' } = useParams();
  const [address] = useSearchParams();
  // Another task is another editor.
  return <Editor key={`${id} ${address}`} id={id === 'new' ? undefined : id} />;
}

function Editor({ id }: { id?: Id }) {
  const { t } = useTranslation(['pages/dataGovernance', 'common', 'components/schedule', 'components/task']);
  const message = useMessage();
  const navigate = useNavigate();
  const { key } = useLocation();
  const [address] = useSearchParams();
  const stored = useLoaded(id, getEtlTaskById);
  const connections = useLoaded('connections', getDatasource);
  const warehouses = useLoaded('warehouses', getWarehouses);

  const initial = useMemo(() => {
    if (id !== undefined) return stored.value && importForm(stored.value);
    return newImport(Number(address.get('type')) || ETL.sql, Number(address.get('app_type')) || undefined);
  }, [id, stored.value, address]);
  const warehouse = useWarehouse();
  const { loadTables, loadColumns, clearTables, clearColumns } = warehouse;
  const targetNames = useMemo(() => warehouse.columns.map(({ name }) => name), [warehouse.columns]);
  const [readFor, setReadFor] = useState<string>();
  /** Of another application, template or file the columns have to be read before they are saved. */
  const isRead = (held: ImportForm) => subjectOf(held) === (readFor ?? subjectOf(initial));

  const { form, values, editor } = useJobEditor<ImportForm>({
    place: `import ${id ?? `new ${address}`}`,
    initial,
    firstStep: STEPS[0],
    missingIn: (held) => missingIn(held, t, { targets: targetNames, isRead: isRead(held) }),
    async save(held, keep) {
      if (id === undefined) await addEtlTask(importRecord(held));
      else {
        const isKept = await keep({
          read: () => getEtlTaskById(id),
          partsOf: importForm,
          write: (changes) => updateEtlTask(id, importRecord(changes)),
          nameOf: {
            name: t('common:job.name'),
            note: t('common:job.note'),
            schedule: t('dataGovernance.renwuzhixingfangshi'),
            activate: t('common:job.enabled'),
            data_source: t('dataGovernance.yuanshujulianjie'),
            etl_db: t('dataGovernance.shujucangku'),
            sheet_name: t('dataGovernance.cangkubiaoming'),
            columns: t('dataGovernance.ziduanyinghe'),
            update_type: t('dataGovernance.shujugengxinfs'),
            sql_model: t('dataGovernance.steps.data_config'),
            adv_config: t('dataGovernance.steps.advanced'),
          },
          join: { columns: joinColumns },
        });
        if (!isKept) return false;
      }
      message.success(t(id === undefined ? 'dataGovernance.chuangjianchenggong' : 'dataGovernance.gengxinchenggong'));
      return true;
    },
    // Back to the list as it was left; whoever has opened the address itself has none behind him.
    onLeave: () => void (key === 'default' ? navigate('/dataspace/etl') : navigate(-1)),
  });
  const hasPanel = values !== undefined && canChangeSource(values);
  const { type = ETL.sql, app_type, etl_db, sheet_type = 0, sheet_name, columns = NO_COLUMNS } = values ?? {};

  const targets = sheet_type === 1 ? targetNames : undefined;
  const [isAutomatic, setAutomatic] = useState(true);
  /** Places in another table are looked up for all columns, else only for new ones: the stored mapping is the user's. */
  const places = useRef({ isAnew: false, isStored: true });
  const mapAnew = () => {
    places.current = { isAnew: true, isStored: false };
  };
  const isFree = ({ name, o_name }: EtlColumn) => {
    const { isAnew, isStored } = places.current;
    const isKnown = isStored && initial?.columns?.some((column) => column.o_name === o_name);
    return isAnew || (name === o_name && !isKnown);
  };
  const source = useSource(form, { targets: isAutomatic ? targets : undefined, isFree, onRead: setReadFor });
  const { read } = source;

  const hasTable = sheet_type === 1 && etl_db !== undefined;
  useEffect(() => {
    if (hasTable) void loadTables(etl_db);
  }, [hasTable, etl_db, loadTables]);
  useEffect(() => {
    if (hasTable && sheet_name) void loadColumns(etl_db, sheet_name);
    else clearColumns();
  }, [hasTable, etl_db, sheet_name, loadColumns, clearColumns]);
  useEffect(() => {
    if (!isAutomatic || !targets?.length) return;
    const held: EtlColumn[] = form.getFieldValue('columns') ?? [];
    const mapped = mapColumns(held, targets, isFree);
    places.current.isAnew = false;
    if (mapped.some((column, place) => column !== held[place])) form.setFieldValue('columns', mapped);
  }, [form, isAutomatic, targets]);

  const { active } = editor;
  useEffect(() => {
    if (active === 'data_config' && type === ETL.sql) void read();
    if (active !== 'warehouse') return;
    // Before it was tested, nobody knows what a query gives.
    const isUntested = type === ETL.sql && !values?.sql_model?.tested;
    if (!values || !isRead(values) || isUntested || columns.every(isExtended)) readColumns();
  }, [active]);
  /** Of a source that is there, and that can be read from here. */
  function readColumns(): void {
    const { file_path } = values?.excels ?? {};
    if (hasPanel && (type !== ETL.workbook || file_path)) void read();
  }

  /** The mapping begins anew. Extended columns are the user's own work, and some sources can't be read again. */
  function clearTable(): void {
    form.setFieldsValue({ sheet_name: '', primary_key: '' });
    form.setFieldValue(
      'columns',
      hasPanel ? columns.filter(isExtended) : columns.map((column) => ({ ...column, name: column.o_name })),
    );
    clearColumns();
    mapAnew();
    source.forget();
  }
  function changeWarehouse(next: Id): void {
    const apply = () => {
      form.setFieldValue('etl_db', next);
      clearTables(); // those of the old one are none of the new one's
      clearTable();
    };
    if (!columns.some(({ name }) => name)) apply();
    else
      showConfirm({
        title: t('dataGovernance.genghuancangku'),
        content: t('dataGovernance.genghuancangkutishi'),
        okText: t('dataGovernance.genghuan'),
        onOk: apply,
      });
  }

  const schedule = values && writeSchedule(values.schedule);
  const nameOf = (list: readonly { id: Id; name: string }[] | undefined, wanted: Id | undefined) =>
    list?.find((one) => String(one.id) === String(wanted))?.name;
  const strip = [
    {
      key: 'source',
      label: t('dataGovernance.yuanshujulianjie'),
      value: nameOf(connections.value, values?.data_source),
    },
    { key: 'warehouse', label: t('dataGovernance.shujucangku'), value: nameOf(warehouses.value, etl_db) },
    {
      key: 'schedule',
      label: t('dataGovernance.renwuzhixingfangshi'),
      value: schedule && scheduleText(schedule, t, 'strip'),
    },
    {
      key: 'result',
      label: t('dataGovernance.zuihouzhixingjieguo'),
      value: (
        <>
          {resultTag(stored.value?.last_result, t)}
          {stored.value?.execute_count
            ? ` ${t('dataGovernance.gongzhixing', { count: stored.value.execute_count })}`
            : ''}
        </>
      ),
    },
  ];

  const basic = (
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
          value={etl_db}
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

  const mapping = (
    <>
      <Form.Item name="sheet_type" label={t('dataGovernance.jiancangfangshi')}>
        <Radio.Group
          options={[
            { value: 0, label: t('dataGovernance.zidongjianbiao') },
            { value: 1, label: t('dataGovernance.pipeimubiaobiao') },
          ]}
          onChange={() => {
            clearTable();
            readColumns();
          }}
        />
      </Form.Item>
      <Form.Item
        name="sheet_name"
        label={t('dataGovernance.cangkubiaoming')}
        rules={[{ required: true, whitespace: true, message: t('dataGovernance.missing.table') }]}
      >
        {sheet_type === 1 ? (
          <Select
            showSearch
            notFoundContent={warehouse.isReadingTables ? <Spin size="small" /> : undefined}
            options={tableOptions(warehouse.tables, sheet_name, (name) => t('dataGovernance.yishixiao', { name }))}
            onOpenChange={(isOpen) => isOpen && hasTable && void loadTables(etl_db)}
            onSelect={() => {
              clearColumns();
              mapAnew();
            }}
          />
        ) : (
          <Input maxLength={100} />
        )}
      </Form.Item>
      <Form.Item name="columns" label={t('dataGovernance.ziduanyinghe')}>
        <FieldMappingTable
          targets={targets}
          isAutomatic={isAutomatic}
          onAutomatic={(next) => {
            if (next) mapAnew();
            setAutomatic(next);
          }}
          isRefreshing={source.isReading}
          onRefresh={
            hasPanel || hasTable
              ? () => {
                  if (hasPanel) void read();
                  if (hasTable && sheet_name) void loadColumns(etl_db, sheet_name, true);
                }
              : undefined
          }
        />
      </Form.Item>
      <Form.Item name="update_type" label={t('dataGovernance.shujugengxinfs')}>
        <Radio.Group
          options={['wanquangengxin', 'bufengengxin', 'zhujiansuijiagengxin'].map((key, value) => ({
            value,
            label: t(`dataGovernance.${key}`),
          }))}
        />
      </Form.Item>
      {Boolean(values?.update_type) && (
        <Form.Item
          name="primary_key"
          label={t(values?.update_type === 1 ? 'dataGovernance.tihuanyiju' : 'dataGovernance.zhujian')}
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

  const sources = () => {
    if (!hasPanel) return <Result status="info" title={t('dataGovernance.yuanbukebianji')} />;
    if (type === ETL.sql) return <SqlSource connections={connections.value} source={source} />;
    if (type === ETL.workbook) return <WorkbookSource source={source} />;
    if (type === ETL.code) return <CustomConfigPanel source={source} />;
    return (
      <>
        <ApplicationSelect />
        {app_type === 24 && <PmqConfigPanel />}
        {app_type === 223 && <BaisonE3ConfigPanel source={source} />}
        {app_type !== 24 && app_type !== 223 && <WxConfigPanel appType={app_type!} columns={columns} />}
      </>
    );
  };

  const contents = {
    basic,
    data_config: sources(),
    warehouse: mapping,
    advanced: (
      <Form.Item name="adv_config" noStyle>
        <AdvancedConfigPanel type={type} />
      </Form.Item>
    ),
  };
  return (
    <JobEditor
      title={getTaskTypeName(values?.type, app_type, t)}
      facts={stored.value?.name}
      steps={STEPS.map((key) => ({
        key,
        title: t(`dataGovernance.steps.${key}`),
        hint: t(`dataGovernance.hints.${key}`),
        content: contents[key],
      }))}
      summary={type === ETL.sql ? strip : strip.slice(1)}
      problem={stored.hasFailed && <LoadFailed onRetry={stored.reload} />}
      {...editor}
    />
  );
}

/** A table that is gone stays chosen, and says so. */
function tableOptions(
  tables: readonly string[] | undefined,
  chosen: string | undefined,
  gone: (name: string) => string,
) {
  const known = (tables ?? []).map((name) => ({ value: name, label: name, disabled: false }));
  if (!chosen || !tables || tables.includes(chosen)) return known;
  return [{ value: chosen, label: gone(chosen), disabled: true }, ...known];
}

function ApplicationSelect() {
  const { t } = useTranslation('pages/dataGovernance');
  const { value, loading } = useLoaded('applications', () => getAvailableExternalConnections());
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
