/*
 * Shows in a dialog which tools a source offers, with a filter by reading and writing. The caller
 * decides how the tools are read by handing over a ToolSource, so the catalogue and the user's own
 * list can share the dialog. Opening mounts Actions, which calls read and shows a spinner until an
 * answer or a failure has come.
 */
import { Empty, Segmented, Spin } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConnectorTools } from '../../services/agent/connectors';
import { failureText } from '../../shell/core/failures';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import './connectors.css';

/**
 * The key tells sources apart: a new key mounts the content anew and reads again, while a new
 * object with the same key does not.
 */
export interface ToolSource {
  key: string;
  name: string;
  read(): Promise<ConnectorTools>;
}

interface ToolActionsProps {
  /** The dialog is open while there is one. */
  source?: ToolSource;
  onClose(): void;
}

/**
 * The values serve as the filter, as the options and as the last part of the translation keys.
 */
const FILTERS = ['all', 'read', 'write'] as const;

/** What agents can do with a connector. */
export function ToolActions({ source, onClose }: ToolActionsProps) {
  const { t } = useTranslation('pages/connectors');
  return (
    <BasicModal
      open={source !== undefined}
      title={t('actionsOf', { name: source?.name })}
      width={640}
      showFooter={false}
      onCancel={onClose}
    >
      {source && <Actions key={source.key} source={source} />}
    </BasicModal>
  );
}

/** Lives with one source, so that an answer for another one comes to nobody. */
function Actions({ source }: { source: ToolSource }) {
  const { t } = useTranslation('pages/connectors');
  const message = useMessage();
  const [filter, setFilter] = useState<(typeof FILTERS)[number]>('all');
  const [answer, setAnswer] = useState<ConnectorTools>();
  useEffect(() => {
    let isShown = true;
    source.read().then(
      (tools) => isShown && setAnswer(tools),
      async (failure) => {
        // The text is awaited before the check, because the dialog may close in the meantime.
        const text = await failureText(failure, t('actionsLoadFailed'));
        if (!isShown) return;
        // An empty answer ends the spinner, so that a failure leaves the empty list together with
        // the message.
        setAnswer({ tools: [], dynamic: false });
        message.error(text);
      },
    );
    return () => {
      isShown = false;
    };
  }, []);
  if (!answer) return <Spin className="yqt-connector-spin" />;
  // Anything but an array counts as no tools, and a tool without `access` counts as reading. With
  // one such tool and one of 'write', 'read' shows the first, 'write' the second and 'all' both.
  const tools = (Array.isArray(answer.tools) ? answer.tools : []).filter(
    ({ access = 'read' }) => filter === 'all' || access === filter,
  );
  return (
    <>
      <Segmented
        value={filter}
        onChange={setFilter}
        options={FILTERS.map((value) => ({ value, label: t(`filters.${value}`) }))}
      />
      {answer.dynamic && <p className="yqt-admin-note">{t('dynamic')}</p>}
      {!tools.length && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noActions')} />}
      <ul className="yqt-connector-tools">
        {tools.map(({ name, display_name, description, access }) => (
          <li key={name}>
            <strong>{display_name || name}</strong>
            <code>{name}</code>
            {access === 'write' && <StatusTag type="warning">{t('filters.write')}</StatusTag>}
            <p>{description}</p>
          </li>
        ))}
      </ul>
    </>
  );
}
