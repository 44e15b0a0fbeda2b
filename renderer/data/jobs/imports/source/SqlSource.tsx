/*
 * Edits the SQL query of an import, with its connection and parameters, and shows the rows of the
 * latest preview. The query and its parameters live in the form under sql_model, which is watched
 * for display and written through change. Editing the query, a parameter or the connection also
 * writes tested: false, so the status tag falls back to untested. Running the query is left to the
 * source passed in, whose preview and reading state feed both the buttons and the result table.
 */
import { CaretRightOutlined, CopyOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Form, Input, Select, Splitter } from 'antd';
import { useTranslation } from 'react-i18next';
import type { EtlTaskRecord, JobParam } from '../../../../contracts/jobs';
import type { DatasourceSummary } from '../../../../services/datasource';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { StatusTag } from '../../../../shell/ui/list/StatusTag';
import { useConnectionLabel } from '../../../parts/useConnectionLabel';
import { SourcePreviewTable } from '../../parts/SourcePreviewTable';
import { type SqlModel, withOwnParams } from '../editor/record';
import type { Source } from './useSource';

interface SqlSourceProps {
  /** Undefined while they are read. */
  connections: DatasourceSummary[] | undefined;
  /**
   * Supplies the preview, the reading flag and the read action, so the caller decides what a read
   * does.
   */
  source: Source;
}

/**
 * Stands in while the form has no sql_model, and supplies the fields that a partly filled one
 * lacks. It is shared between renders, so it must not be mutated.
 */
const EMPTY: SqlModel = { sql: '', params: [] };

/** The query of an import, its parameters, and the first rows that it gives. */
export function SqlSource({ connections, source }: SqlSourceProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const connectionLabel = useConnectionLabel(connections);
  const form = Form.useFormInstance<EtlTaskRecord>();
  // No Form.Item here is named sql_model. With preserve, useWatch also reports values that have no
  // registered field; without it the editor would not see what change writes.
  const model: SqlModel = Form.useWatch('sql_model', { form, preserve: true }) ?? EMPTY;
  const { preview, isReading, read } = source;
  // Merges a part into the model that the form holds at the time of the call, not the one last
  // rendered, so two changes in a row both survive. Later spreads win: a stored { sql: 'a',
  // tested: true } with the part { sql: 'b', tested: false } becomes { sql: 'b', params: [],
  // tested: false }.
  const change = (part: Partial<SqlModel>) =>
    form.setFieldValue('sql_model', {
      ...EMPTY,
      ...(form.getFieldValue('sql_model') as SqlModel | undefined),
      ...part,
    });

  // Copies the SQL that came with the preview, not the text in the editor, so edits made after the
  // last read are not in it. The button is disabled while the preview has no SQL.
  async function copy(): Promise<void> {
    try {
      // A refused permission rejects the promise, and a page without clipboard access throws on
      // navigator.clipboard itself. Both end in the catch because the whole expression stands
      // inside the try.
      await navigator.clipboard.writeText(preview?.sql ?? '');
      message.success(t('dataGovernance.fuzhichenggong'));
    } catch {
      message.error(t('dataGovernance.fuzhishibai'));
    }
  }

  // Replaces the one parameter with this key and keeps the order of the rest. The name can't be
  // changed here: the controls below pass just value_type or default. A changed parameter makes an
  // earlier test void, hence tested: false.
  const changeParam = (key: string, part: Partial<JobParam>) =>
    change({ params: model.params.map((param) => (param.key === key ? { ...param, ...part } : param)), tested: false });

  // The status tag is left out while the query is blank or holds nothing but spaces. EXAMPLE is
  // declared below the component; that works because it is read while rendering, after the module
  // has been evaluated.
  return (
    <div className="yqt-sql-source">
      <header>
        <Form.Item name="data_source" label={t('dataGovernance.yuanshujulianjie')} layout="horizontal" required>
          <Select
            showSearch={{ optionFilterProp: 'label' }}
            placeholder={t('dataGovernance.xuanzelianjie')}
            options={connections?.map(({ id, name }) => ({ value: id, label: name }))}
            labelRender={connectionLabel}
            onChange={() => change({ tested: false })}
          />
        </Form.Item>
        {model.sql.trim() && (
          <StatusTag type={model.tested ? 'success' : 'warning'}>
            {t(model.tested ? 'dataGovernance.yiceshi' : 'dataGovernance.weiceshi')}
          </StatusTag>
        )}
        <Button icon={<CaretRightOutlined />} loading={isReading} onClick={() => void read()}>
          {t('dataGovernance.ceshisql')}
        </Button>
        <Button icon={<CopyOutlined />} disabled={!preview?.sql} onClick={() => void copy()}>
          {t('dataGovernance.fuzhisql')}
        </Button>
      </header>
      <Splitter orientation="vertical">
        <Splitter.Panel defaultSize="45%" min={80}>
          <CodeEditor
            language="sql"
            height="100%"
            value={model.sql}
            onChange={(sql) => change({ sql, tested: false })}
          />
        </Splitter.Panel>
        <Splitter.Panel min={120}>
          <div className="yqt-sql-result">
            <SourcePreviewTable preview={preview} isLoading={isReading} emptyText={t('dataGovernance.ceshihouyulan')} />
            <section>
              <header>
                <h4>{t('dataGovernance.canshu')}</h4>
                <Button type="text" size="small" icon={<ReloadOutlined />} onClick={() => change(withOwnParams(model))}>
                  {t('dataGovernance.shuaxincanshu')}
                </Button>
              </header>
              <p>
                {t('dataGovernance.canshushili')} <code>{EXAMPLE}</code>
              </p>
              {model.params.map(({ key, name, value_type, default: usual }) => (
                <div key={key}>
                  <span title={name}>{name}</span>
                  <Select
                    size="small"
                    aria-label={`${t('dataGovernance.zhileixing')} ${name}`}
                    value={value_type}
                    options={[
                      { value: 1, label: t('dataGovernance.danzhi') },
                      { value: 2, label: t('dataGovernance.duozhi') },
                    ]}
                    onChange={(next) => changeParam(key, { value_type: next })}
                  />
                  <Input
                    size="small"
                    aria-label={`${t('dataGovernance.morenzhi')} ${name}`}
                    placeholder={t('dataGovernance.morenzhi')}
                    value={usual}
                    onChange={({ target }) => changeParam(key, { default: target.value })}
                  />
                </div>
              ))}
            </section>
          </div>
        </Splitter.Panel>
      </Splitter>
    </div>
  );
}

// biome-ignore lint/suspicious/noTemplateCurlyInString: how a parameter is written in a query
const EXAMPLE = "where region = '${region,north}'";
