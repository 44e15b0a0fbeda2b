/*
 * Runs the editor page of one import. EtlTaskDetail takes the id and the search parameters from
 * the address and mounts an Editor for them. Editor loads the stored task and the lists of
 * connections and warehouses, derives the initial form, and passes it to useJobEditor, whose form
 * and values then feed useMapping. Entering a step may start a reading of the source; the subject
 * it was read for comes back through setReadFor and decides whether the columns count as current.
 * The steps and the summary are drawn from the same values.
 */
import { Form } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate, useParams, useSearchParams } from 'react-router';
import { ETL, type EtlTaskRecord } from '../../../../contracts/jobs';
import type { Id } from '../../../../contracts/widget';
import { scheduleText, writeSchedule } from '../../../../kernel/schedule';
import { getDatasource } from '../../../../services/datasource';
import { addEtlTask, getEtlTaskById, getWarehouses, updateEtlTask } from '../../../../services/etlTask';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import type { Detail } from '../../../parts/DetailList';
import { JobEditor } from '../../parts/JobEditor';
import { resultTag, type Translate } from '../../parts/jobColumns';
import { useJobEditor } from '../../parts/useJobEditor';
import { getTaskTypeName } from '../kinds';
import { AdvancedConfigPanel } from '../source/AdvancedConfigPanel';
import { isExtended } from '../source/columns';
import { subjectOf } from '../source/useSource';
import {
  type ImportForm,
  importForm,
  importRecord,
  joinColumns,
  missingIn,
  newImport,
  type SqlModel,
  STEPS,
  withOwnParams,
} from './record';
import { BasicStep, MappingStep, SourceStep } from './steps';
import { useMapping } from './useMapping';
import { useWarehouse } from './useWarehouse';
import '../imports.css';

/** Makes or changes an import: what it reads, where its rows go, and when. */
export default function EtlTaskDetail() {
  // A route without an id and the id 'new' mean the same: Editor gets undefined and makes a new
  // import.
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

  // Undefined until the stored import has arrived. importForm builds a new object at each call, so
  // the memo keeps one and the same initial form between renders.
  const initial = useMemo(() => {
    if (id !== undefined) return stored.value && importForm(stored.value);
    // A missing or non-numeric type becomes 0 or NaN, both falsy, and falls back to ETL.sql;
    // app_type becomes undefined in the same way.
    return newImport(Number(address.get('type')) || ETL.sql, Number(address.get('app_type')) || undefined);
  }, [id, stored.value, address]);
  const warehouse = useWarehouse();
  // Unset until a reading reports its subject. Until then the initial form's subject counts as
  // read, so an unchanged stored import isn't called stale.
  const [readFor, setReadFor] = useState<string>();
  /** Of another application, template or file the columns have to be read before they are saved. */
  const isRead = (held: ImportForm) => subjectOf(held) === (readFor ?? subjectOf(initial));

  const { form, values, editor } = useJobEditor<ImportForm>({
    place: `import ${id ?? `new ${address}`}`,
    isNew: id === undefined,
    initial,
    firstStep: STEPS[0],
    // The target columns and the read state live outside the form, so they are handed in for the
    // check.
    missingIn: (held) => missingIn(held, t, { targets: warehouse.columns, isRead: isRead(held) }),
    settle(fields) {
      const query = fields.getFieldValue('sql_model') as SqlModel | undefined;
      if (query) fields.setFieldValue('sql_model', withOwnParams(query)); // it may not have been tested since
    },
    // A new import is sent whole. A stored one goes through keep, and if that gives a falsy
    // result, save returns false and shows no success message.
    async save(held, keep) {
      if (id === undefined) await addEtlTask(importRecord(held));
      else if (!(await keep(storedImport(id, t)))) return false;
      message.success(t(id === undefined ? 'dataGovernance.chuangjianchenggong' : 'dataGovernance.gengxinchenggong'));
      return true;
    },
    // Back to the list as it was left; whoever has opened the address itself has none behind him.
    onLeave: () => void (key === 'default' ? navigate('/dataspace/etl') : navigate(-1)),
  });
  const mapping = useMapping(form, values, { initial, warehouse, onRead: setReadFor });
  const type = values?.type ?? ETL.sql;

  const { active } = editor;
  // Depends on the active step alone, so readings start on entering a step and not with each
  // change of the form.
  useEffect(() => {
    if (active === 'data_config' && type === ETL.sql) void mapping.source.read();
    if (active !== 'warehouse') return;
    const held: ImportForm = form.getFieldsValue(true); // what was typed a moment ago may not be drawn yet
    // Before it was tested, nobody knows what a query gives.
    const isUntested = type === ETL.sql && !held.sql_model?.tested;
    // Reads if the source has changed, the query is untested, or there are no columns but extended
    // ones. An empty list passes every, so a new import is read too; a tested query with a plain
    // column city keeps its mapping.
    if (!isRead(held) || isUntested || (held.columns ?? []).every(isExtended)) mapping.readColumns();
  }, [active]);

  const contents = {
    basic: <BasicStep values={values} mapping={mapping} warehouses={warehouses} />,
    data_config: <SourceStep values={values} mapping={mapping} connections={connections.value} />,
    warehouse: <MappingStep values={values} mapping={mapping} />,
    advanced: (
      <Form.Item name="adv_config" noStyle>
        <AdvancedConfigPanel type={type} />
      </Form.Item>
    ),
  };
  return (
    <JobEditor
      title={getTaskTypeName(values?.type, values?.app_type, t)}
      facts={stored.value?.name}
      steps={STEPS.map((step) => ({
        key: step,
        title: t(`dataGovernance.steps.${step}`),
        hint: t(`dataGovernance.hints.${step}`),
        content: contents[step],
      }))}
      summary={summaryOf(values, t, {
        stored: stored.value,
        connections: connections.value,
        warehouses: warehouses.value,
      })}
      problem={stored.hasFailed && <LoadFailed onRetry={stored.reload} />}
      {...editor}
    />
  );
}

/** How it is saved beside the changes of colleagues. */
const storedImport = (id: Id, t: Translate) => ({
  // The record is turned into the form's shape by importForm, which also drops the run state, so
  // both sides hold the same kind of parts.
  read: () => getEtlTaskById(id),
  partsOf: importForm,
  // Carries just the parts given: a changed name ' Sales ' is sent as 'Sales', and an untouched
  // schedule adds no refresh fields.
  write: (changes: Partial<ImportForm>) => updateEtlTask(id, importRecord(changes)),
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

type Named = readonly { id: Id; name: string }[] | undefined;

/** What it reads and fills, when it runs, and how that went. */
function summaryOf(
  values: ImportForm | undefined,
  t: Translate,
  known: { stored?: EtlTaskRecord; connections: Named; warehouses: Named },
): Detail[] {
  // Taken from the form, so the summary follows the schedule as it is being edited.
  const schedule = values && writeSchedule(values.schedule);
  // These come from the stored record because importForm removes them from the form.
  const { last_result, execute_count } = known.stored ?? {};
  // Ids are compared as text, so 3 and '3' match. A list that isn't loaded gives undefined.
  const nameOf = (list: Named, wanted: Id | undefined) => list?.find(({ id }) => String(id) === String(wanted))?.name;
  const source = {
    key: 'source',
    label: t('dataGovernance.yuanshujulianjie'),
    value: nameOf(known.connections, values?.data_source),
  };
  // The connection is listed for queries, and also while the values are still unknown.
  return [
    ...(!values || values.type === ETL.sql ? [source] : []),
    {
      key: 'warehouse',
      label: t('dataGovernance.shujucangku'),
      value: nameOf(known.warehouses, values?.etl_db),
    },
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
          {resultTag(last_result, t)}
          {execute_count ? ` ${t('dataGovernance.gongzhixing', { count: execute_count })}` : ''}
        </>
      ),
    },
  ];
}
