/*
 * Shows the rows of a preview with its failure and details, or the SQL behind them when the answer
 * has some. The parent supplies the preview; only the chosen tab is kept here.
 */
import { Alert } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CodeEditor } from '../../../shell/ui/editor/CodeEditor';
import { PageTabs } from '../../../shell/ui/page/PageTabs';
import { RowsTable } from '../preview/RowsTable';
import type { Preview } from './sources/kind';

/** The first rows of a source, and what the server tells of how it got them. */
export function PreviewPane({ preview: { answer, failure, isLoading } }: { preview: Preview }) {
  const { t } = useTranslation('pages/sheetEditor');
  const [tab, setTab] = useState('rows');
  // Nested values have no place in a line of text; null goes too, as its typeof is object.
  const meta = Object.entries(answer?.http_meta ?? {}).filter(([, value]) => typeof value !== 'object');
  // The tab alone isn't enough: an answer without SQL falls back to the rows, though the choice is
  // remembered for the next one that has it.
  const isQuery = tab === 'sql' && Boolean(answer?.sql);
  return (
    <section className="yqt-source-preview">
      <header>
        {answer?.sql ? (
          <PageTabs
            activeKey={isQuery ? 'sql' : 'rows'}
            ariaLabel={t('preview')}
            items={(['rows', 'sql'] as const).map((key) => ({ key, label: t(`previews.${key}`) }))}
            onChange={setTab}
          />
        ) : (
          <h3>{t('preview')}</h3>
        )}
        {meta.map(([name, value]) => (
          <span key={name}>{`${t(`meta.${name}`, { defaultValue: name })}：${value}`}</span>
        ))}
        {answer?.data && <span>{t('previewCount', { count: answer.data.length })}</span>}
      </header>
      {failure && <Alert type="error" showIcon title={failure} />}
      {isQuery ? (
        <CodeEditor language="sql" readOnly height="100%" value={answer?.sql} />
      ) : (
        <RowsTable answer={answer} isLoading={isLoading} emptyText={t('previewEmpty')} />
      )}
    </section>
  );
}
