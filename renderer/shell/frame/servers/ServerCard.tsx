/*
 * Draws one server as a card: a large button that makes it the active one, the result of its last
 * connection test, and buttons to test, edit and delete. It keeps no state; the list page passes
 * in everything shown and carries out each action.
 */
import { ApiOutlined, CheckCircleFilled, CloseCircleFilled, DeleteOutlined, EditOutlined } from '@ant-design/icons';
import { Button, Card, Tag, Tooltip } from 'antd';
import { useTranslation } from 'react-i18next';
import type { ConnectionTest, ServerEntry } from '../../../../bridge/records';

interface Props {
  server: ServerEntry;
  /**
   * The active card's large button is disabled, as there is nothing left to choose.
   */
  active: boolean;
  /**
   * Absent until a first test has ended, and again after the server has been edited.
   */
  result?: ConnectionTest;
  /**
   * Turns only the test button into its loading state; an earlier result stays visible meanwhile.
   */
  testing: boolean;
  onActivate(): void;
  onTest(): void;
  onEdit(): void;
  onDelete(): void;
}

/**
 * A failed test outranks the active state in the choice of icon: an active server whose test
 * failed shows the cross instead of the tick, but keeps its tag. A server that is not active gets
 * no icon after a good test, only the result line.
 */
export function ServerCard({ server, active, result, testing, onActivate, onTest, onEdit, onDelete }: Props) {
  const { t } = useTranslation('pages/login');
  return (
    <Card size="small" className={`yqt-server-card ${active ? 'yqt-server-card-active' : ''}`}>
      <button type="button" className="yqt-server-choice" disabled={active} onClick={onActivate}>
        <span className="yqt-server-title">
          {result && !result.ok ? (
            <CloseCircleFilled className="yqt-server-lost" />
          ) : (
            active && <CheckCircleFilled className="yqt-server-check" />
          )}
          <b>{server.name}</b>
          {active && <Tag color="blue">{t('dangqian')}</Tag>}
        </span>
        <span className="yqt-server-url">{server.url}</span>
        {result && (
          <span className="yqt-server-result">
            {result.ok ? (
              <Tag color="success">{t('lianjiezhengchang', { latency: result.latency })}</Tag>
            ) : (
              <Tag color="error">{t('lianjieshibai', { error: result.error })}</Tag>
            )}
          </span>
        )}
      </button>
      <div className="yqt-server-actions">
        <Button size="small" icon={<ApiOutlined />} loading={testing} onClick={onTest}>
          {t('ceshilianjie')}
        </Button>
        <Tooltip title={t('bianji')}>
          <Button size="small" icon={<EditOutlined />} aria-label={t('bianji')} onClick={onEdit} />
        </Tooltip>
        <Tooltip title={t('shanchu')}>
          <Button size="small" danger icon={<DeleteOutlined />} aria-label={t('shanchu')} onClick={onDelete} />
        </Tooltip>
      </div>
    </Card>
  );
}
