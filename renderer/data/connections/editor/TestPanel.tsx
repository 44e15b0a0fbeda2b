/*
 * Offers up to three tests of the connection being edited. The settings test is run by the parent;
 * the token and request tests ask for confirmation first and then go through execute. That reads
 * the validated draft and sends either the stored connection's id or the draft itself, depending
 * on whether something was changed. Each test has its own name in running, so only its own button
 * shows as busy.
 */
import { Button, Input, Select, Space } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../contracts/widget';
import {
  type ConnectionDraft,
  type ExternalConnection,
  executeExternalConnectionCapability,
  executeExternalConnectionDraftCapability,
} from '../../../services/externalConnection';
import { orNothing } from '../../../shell/core/service';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { getRealRequestFeedback } from './payload';

/**
 * The first two count as reading in ask; the others bring the stronger warning and the write
 * confirmation.
 */
const METHODS = ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE'];

interface TestPanelProps {
  editing?: ExternalConnection;
  /** Validates the form and gives what it holds; nothing when it has mistakes. */
  readDraft(): Promise<ConnectionDraft | undefined>;
  hasChanges(draft: ConnectionDraft): boolean;
  /**
   * Whether the chosen mode fetches a token; without that there is no token test to show.
   */
  hasToken: boolean;
  onTest(): Promise<void>;
  onTested(): void;
}

type Capability = 'test_token' | 'test_request';

/** Tries the settings: by the server alone, or with one real call to the application. */
export function TestPanel({ editing, readDraft, hasChanges, hasToken, onTest, onTested }: TestPanelProps) {
  const { t } = useTranslation('pages/externalConnections');
  const message = useMessage();
  const [running, run] = useSingleRuns();
  const [method, setMethod] = useState('GET');
  const [url, setUrl] = useState('');

  async function execute(capability: Capability, data: Json): Promise<void> {
    // The form is read after the confirmation, so the test uses what it holds at that moment. With
    // mistakes there is no draft, nothing is sent, and the form shows what is wrong.
    const draft = await readDraft();
    if (!draft) return;
    // What the user has changed is what the test is about, not what is stored.
    const answer =
      editing && !hasChanges(draft)
        ? await executeExternalConnectionCapability<Json>(editing.id, capability, data, {
            management: editing.scope === 'org',
            ...orNothing,
          })
        : await executeExternalConnectionDraftCapability<Json>(draft, capability, data);
    if (capability === 'test_token') message.success(t('httpApi.realTokenSucceeded'));
    else {
      // A request can be answered and still have gone badly, so the kind of message is taken from
      // the answer.
      const { type, content } = getRealRequestFeedback(answer, t);
      message[type](content);
    }
    // Reached whenever an answer came, whatever it says, but not when the call itself failed.
    onTested();
  }

  function ask(capability: Capability): void {
    // A token test never counts as writing, even if POST is still chosen for the request below it.
    const isWriting = capability === 'test_request' && method !== 'GET' && method !== 'HEAD';
    const confirmed = { confirm_real_request: true };
    // For POST and " /items " this gives method POST, url "/items" and both confirmations true;
    // for GET confirm_write_request is false.
    const request = { method, url: url.trim(), ...confirmed, confirm_write_request: isWriting };
    showConfirm({
      title: t(capability === 'test_token' ? 'httpApi.realTokenTitle' : 'httpApi.realRequestTitle'),
      content: t(isWriting ? 'httpApi.realWriteWarning' : 'httpApi.realReadWarning'),
      okText: t('httpApi.confirmRealTest'),
      cancelText: t('actions.cancel'),
      okButtonProps: { danger: isWriting },
      // A token test sends only the confirmation, without the method and path that may stand in
      // the request fields.
      onOk: () =>
        void run(capability, () =>
          execute(capability, capability === 'test_token' ? confirmed : request).catch(() => {}),
        ),
    });
  }

  return (
    <div className="yqt-connection-tests">
      <section>
        <h4>{t('httpApi.settingsTest')}</h4>
        <p>{t('httpApi.settingsTestNote')}</p>
        <Button loading={running.has('settings')} onClick={() => void run('settings', onTest)}>
          {t('actions.test')}
        </Button>
      </section>
      {hasToken && (
        <section>
          <h4>{t('httpApi.realTokenTitle')}</h4>
          <p>{t('httpApi.realTokenNote')}</p>
          <Button loading={running.has('test_token')} onClick={() => ask('test_token')}>
            {t('httpApi.fetchToken')}
          </Button>
        </section>
      )}
      <section>
        <h4>{t('httpApi.realRequestTitle')}</h4>
        <p>{t('httpApi.realRequestNote')}</p>
        <Space.Compact block>
          <Select
            value={method}
            onChange={setMethod}
            aria-label={t('httpApi.method')}
            options={METHODS.map((value) => ({ value, label: value }))}
            style={{ width: 110 }}
          />
          <Input
            value={url}
            placeholder="/path?query=1"
            aria-label={t('httpApi.path')}
            onChange={({ target }) => setUrl(target.value)}
          />
          <Button disabled={!url.trim()} loading={running.has('test_request')} onClick={() => ask('test_request')}>
            {t('httpApi.sendRequest')}
          </Button>
        </Space.Compact>
      </section>
    </div>
  );
}
