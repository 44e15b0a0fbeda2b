/*
 * Shows one pipeline in three columns: its connection, its sources and its versions with the
 * environments they run in. The record, versions and deployments are read together, and the record
 * passes through pipelineForm to give the connection and the sources. The list of pipelines and
 * the connections are read separately and supply names; where those are missing, ids are shown.
 * Choosing another pipeline changes the address, and the id from there decides what is read.
 */
import { ArrowLeftOutlined } from '@ant-design/icons';
import { Button, Empty, Select, Spin, Tag } from 'antd';
import { useTranslation } from 'react-i18next';
import { useNavigate, useParams } from 'react-router';
import type { Id } from '../../contracts/widget';
import { getPipeline, getPipelineDeployments, getPipelineVersions, listPipelines } from '../../services/pipeline';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../shell/ui/list/formatTime';
import { PageContainer } from '../../shell/ui/page/PageContainer';
import { PipelineStatus } from './PipelineStatus';
import { pipelineForm } from './record';
import { useConnections } from './useConnections';
import { useWpgsLiteContext } from './usePipelineFrame';
import './pipelines.css';

/**
 * Stands outside the component, so it is the same function at each render. If one of the three
 * requests fails, the whole reading fails, so the columns don't appear with parts missing.
 */
const read = async (id: Id) => {
  const [pipeline, versions, deployments] = await Promise.all([
    getPipeline(id),
    getPipelineVersions(id),
    getPipelineDeployments(id),
  ]);
  return { pipeline, versions, deployments };
};

/** How a pipeline is built: its connection, what it takes from there, and where its versions run. */
export default function PipelineTopology() {
  const { id = '' } = useParams();
  const { t } = useTranslation(['pages/wpgsLite', 'common']);
  const navigate = useNavigate();
  const { pathTo } = useWpgsLiteContext();
  // Feeds just the select in the header. Until it is there, the select has no options to name the
  // id with.
  const all = useLoaded('pipelines', listPipelines);
  const { value, hasFailed, reload } = useLoaded(id, read);
  // Without a record pipelineForm gives the values of an empty form, so the hook below gets a kind
  // and can run at each render, also while loading.
  const { connection_kind, connection_id, sources } = pipelineForm(value?.pipeline);
  const { connections } = useConnections(connection_kind);
  // Falls back to the id while the connections are being read or if the chosen one isn't among
  // them. Both sides are made strings, so 7 finds '7'.
  const connection = connections?.find((one) => String(one.id) === String(connection_id))?.name ?? connection_id;
  // A version can be active in several environments at once, and in none if no deployment names
  // it. The result decides below both whether an older version is shown and which tags it gets.
  const environmentsOf = (version: Id) =>
    (value?.deployments ?? [])
      .filter(({ active_version }) => String(active_version) === String(version))
      .map(({ environment }) => environment);
  // The first twelve places are kept whatever their state, so this relies on the newest versions
  // coming first. Of 15 versions, the one at index 11 is shown in any case, and the one at index
  // 13 only if a deployment names it.
  const shown = (value?.versions ?? []).filter(
    ({ id: version }, place) => place < NEWEST || environmentsOf(version).length > 0,
  );

  // The failure and the content are tested separately, so a message can stand above a value that
  // is still there. Changing the pipeline replaces the address, so going back leaves the page
  // instead of stepping through former choices. A source counts as paused only if enabled is
  // exactly false; one without the flag is shown as enabled.
  return (
    <PageContainer
      title={
        <>
          <Button
            type="text"
            icon={<ArrowLeftOutlined />}
            aria-label={t('common:job.back')}
            onClick={() => navigate(pathTo(''))}
          />
          {t('topology')}
        </>
      }
      actions={
        <Select
          style={{ width: 240 }}
          aria-label={t('pipeline')}
          showSearch={{ optionFilterProp: 'label' }}
          value={id}
          options={all.value?.map((one) => ({ value: String(one.id), label: one.name }))}
          onChange={(next) => navigate(pathTo(`${next}/topology`), { replace: true })}
        />
      }
    >
      {hasFailed && <LoadFailed title={t('loadFailed')} onRetry={reload} />}
      {!value && !hasFailed && <Spin className="yqt-data-spin" />}
      {value && (
        <div className="yqt-topology">
          <section>
            <h3>{t('connection')}</h3>
            <ul>
              <li>
                <strong>{connection || '-'}</strong>
                <small>{t(`kinds.${connection_kind}`)}</small>
              </li>
            </ul>
          </section>
          <section>
            <h3>{t('steps.sources')}</h3>
            <ul>
              {sources.map(({ source_key, resource, resource_kind, enabled }) => (
                <li key={source_key}>
                  <strong>{resource || source_key || '-'}</strong>
                  <small>{resource_kind}</small>
                  <PipelineStatus status={enabled === false ? 'paused' : 'enabled'} />
                </li>
              ))}
            </ul>
          </section>
          <section>
            <h3>{t('steps.versions')}</h3>
            {shown.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noVersions')} />}
            <ul>
              {shown.map(({ id: version, number, status, create_time }) => (
                <li key={version}>
                  <strong>
                    {t('version')} {number ?? version}
                  </strong>
                  <small>{formatTime(create_time)}</small>
                  <span>
                    <PipelineStatus status={status} />
                    {environmentsOf(version).map((environment) => (
                      <Tag key={environment} color="blue">
                        {t(`environments.${environment}`)}
                      </Tag>
                    ))}
                  </span>
                </li>
              ))}
            </ul>
          </section>
        </div>
      )}
    </PageContainer>
  );
}

/** Of the older versions only those that run somewhere are shown. */
const NEWEST = 12;
