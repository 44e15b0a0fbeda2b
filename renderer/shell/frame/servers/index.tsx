/*
 * Lists the servers kept by the desktop host and lets the user activate, test, add, edit and
 * remove them. The host owns the list: a change goes there first, and then the list and the active
 * server are read again instead of being patched here. Test results belong to the page alone, are
 * kept by server id, and are gone when it closes.
 */
import { LeftOutlined, PlusOutlined } from '@ant-design/icons';
import { App, Button, Empty } from 'antd';
import { useCallback, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { ConnectionTest, ServerEntry } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';
import { ServerCard } from './ServerCard';
import { ServerDialog, type ServerFields } from './ServerDialog';
import './servers.css';

/** The platform servers kept on this device, and which of them the login goes to. */
export default function ServerListPage() {
  const { t } = useTranslation('pages/login');
  const { message, modal } = App.useApp();
  const navigate = useNavigate();
  // Undefined until the first read has ended, so that the picture for an empty list does not
  // appear too early.
  const [servers, setServers] = useState<ServerEntry[]>();
  const [activeId, setActiveId] = useState<string>();
  const [results, setResults] = useState<ReadonlyMap<string, ConnectionTest>>(new Map());
  // A set, because tests of several servers can run at the same time.
  const [testing, setTesting] = useState<ReadonlySet<string>>(new Set());
  // Undefined while the dialog is closed, 'new' for adding, or the server being edited.
  const [edited, setEdited] = useState<ServerEntry | 'new'>();
  const host = desktopBridge()?.server;

  const read = useCallback(async () => {
    // Both answers are awaited before either is stored, so the list and its active mark change
    // together. Without a host the list becomes empty.
    const [list, active] = await Promise.all([host?.getList(), host?.getActive()]);
    setServers(list ?? []);
    setActiveId(active?.id);
  }, [host]);
  useEffect(() => void read(), [read]);

  // For actions without a dialog to show their errors: a failure becomes a message here and does
  // not reach the caller.
  async function change(action: () => Promise<unknown> | undefined, done?: string) {
    try {
      await action();
      if (done) message.success(done);
    } catch (error) {
      message.error((error as Error).message);
    }
    // Also after a failure, so that the page shows what the host really holds.
    await read();
  }

  async function test({ id, url }: ServerEntry) {
    if (!host) return;
    setTesting((ids) => new Set(ids).add(id));
    // A rejected call is turned into a failed result, so the card shows it like any other and the
    // code below still ends the loading state.
    const result = await host.testConnect(url).catch((error: Error): ConnectionTest => {
      return { ok: false, latency: 0, error: error.message || 'Connection failed' };
    });
    setResults((known) => new Map(known).set(id, result));
    // Works on the latest set, not the one from the start of the test: if two servers are being
    // tested and the first finishes, only its own id goes and the second keeps loading.
    setTesting((ids) => new Set([...ids].filter((one) => one !== id)));
  }

  // Errors are deliberately not caught: a rejection by the host must reach the dialog, which then
  // stays open. For the same reason the dialog is closed only after the host has accepted the
  // fields.
  async function save(fields: ServerFields) {
    if (edited === 'new') await host?.add(fields);
    else if (edited) {
      await host?.update(edited.id, fields);
      // The old result may have been for another address.
      setResults((known) => new Map([...known].filter(([id]) => id !== edited.id)));
    }
    setEdited(undefined);
    message.success(t('fuwuqiyibaocun'));
    await read();
  }

  function remove(server: ServerEntry) {
    modal.confirm({
      title: t('querenshanchufuwuqi', { name: server.name || server.url }),
      okText: t('shanchu'),
      okButtonProps: { danger: true },
      // The returned promise keeps the confirmation open until the work is done. As change catches
      // a failed removal, the confirmation closes then too, and the message tells of the error.
      onOk: () => change(() => host?.remove(server.id)),
    });
  }

  return (
    <main className="yqt-servers">
      <header>
        <Button type="text" icon={<LeftOutlined />} aria-label={t('fanhui')} onClick={() => navigate('/login')} />
        <h1>{t('fuwuqi')}</h1>
        <Button type="primary" icon={<PlusOutlined />} onClick={() => setEdited('new')}>
          {t('tianjia')}
        </Button>
      </header>
      <div className="yqt-servers-list">
        {servers?.length === 0 && <Empty description={t('meiyoufuwuqi')} image={Empty.PRESENTED_IMAGE_SIMPLE} />}
        {servers?.map((server) => (
          <ServerCard
            key={server.id}
            server={server}
            active={server.id === activeId}
            result={results.get(server.id)}
            testing={testing.has(server.id)}
            onActivate={() => change(() => host?.setActive(server.id))}
            onTest={() => test(server)}
            onEdit={() => setEdited(server)}
            onDelete={() => remove(server)}
          />
        ))}
      </div>
      {edited && (
        <ServerDialog
          server={edited === 'new' ? undefined : edited}
          onSave={save}
          onCancel={() => setEdited(undefined)}
        />
      )}
    </main>
  );
}
