/*
 * Holds two dialogs for WeChat channels: one logs the bot in by a QR code, the other shows a
 * binding code. Both mount their content only while there is a channel, so each opening starts
 * afresh. The login starts on the server, is then asked for its state until it is connected, has
 * expired or fails, and is cancelled if the dialog goes away before it has come to an end.
 */
import { QRCode, Result, Spin, Typography } from 'antd';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ChannelConfig, WechatLogin as LoginState } from '../../services/agent/channels';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureText } from '../../shell/core/failures';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

/**
 * Counted from the arrival of one answer to the next question, so that slow answers don't pile up.
 */
const POLL_MS = 2000;

interface DialogProps {
  /** The dialog is open while there is one. */
  channel?: ChannelConfig;
  onClose(): void;
}

/** The code that a phone scans to log the bot in. */
export function WechatLogin({ channel, onConnected, onClose }: DialogProps & { onConnected(): unknown }) {
  const { t } = useTranslation('pages/agentChannels');
  return (
    <BasicModal
      open={channel !== undefined}
      title={t('wechat.scanLogin')}
      width={380}
      showFooter={false}
      onCancel={onClose}
    >
      {channel && <LoginCode channel={channel} onConnected={onConnected} />}
    </BasicModal>
  );
}

/** Lives as long as the dialog is open, and ends the login that it has begun. */
function LoginCode({ channel, onConnected }: { channel: ChannelConfig; onConnected(): unknown }) {
  const { t } = useTranslation('pages/agentChannels');
  const [login, setLogin] = useState<LoginState>();
  const [failure, setFailure] = useState<string>();
  // Keeps the newest callback within reach of the polling. As a dependency of the effect, a new
  // function from the parent would start another login in the middle of this one.
  const latest = useRef(onConnected);
  latest.current = onConnected;
  /** Gives whether there is a login to end. Another attempt takes the place of the one before. */
  const open = useRef<Promise<boolean>>(undefined);
  // Counting up is what starts the effect below again, both for the retry after a failure and for
  // the refresh of an expired code.
  const [attempt, setAttempt] = useState(1);
  const begin = useCallback(() => setAttempt((number) => number + 1), []);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isGone = false;
    setLogin(undefined);
    setFailure(undefined);
    // Handles the first answer and the later ones alike. It sets the next timer only after an
    // answer that leaves the login pending, so a failure or an end stops the polling.
    async function follow(read: () => Promise<LoginState>): Promise<void> {
      try {
        const state = await read();
        // An answer to an abandoned attempt must neither overwrite the newer one nor set another
        // timer.
        if (isGone) return;
        // Merged, because a later answer may come without the code. {code: 'A', state: 'waiting'}
        // followed by {state: 'scanned'} still shows code 'A'.
        setLogin((shown) => ({ ...shown, ...state }));
        if (state.state === 'connected') void latest.current();
        // A login that is connected or expired leaves nothing to cancel when the dialog closes.
        if (state.state === 'connected' || state.state === 'expired') open.current = undefined;
        else timer = setTimeout(() => void follow(() => quietAgentApi.getWechatLoginStatus(channel.id)), POLL_MS);
      } catch (error) {
        if (!isGone) setFailure(await failureText(error));
      }
    }
    const start = quietAgentApi.startWechatLogin(channel.id);
    // Turns a failed start into false, so that waiting for it on the way out can't reject.
    open.current = start.then(
      () => true,
      () => false,
    );
    // Follows the promise of the request above instead of sending a second one, which would begin
    // another login.
    void follow(() => start);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [channel.id, attempt]);
  // Kept apart from the effect above because a new attempt must not cancel anything; this cleanup
  // runs when the dialog closes or the channel changes. React runs cleanups before new effects, so
  // the ref still holds the old channel's login then.
  useEffect(
    () => () => {
      // Not before it has begun: the server would end nothing, and then begin it.
      void open.current?.then((isOpen) => {
        // The dialog is gone by now, so a failure has nobody to be shown to.
        if (isOpen) quietAgentApi.cancelWechatLogin(channel.id).catch(() => {});
      });
    },
    [channel.id],
  );

  if (failure) return <LoadFailed title={failure} onRetry={begin} />;
  if (login?.state === 'connected') return <Result status="success" title={t('wechat.connected')} />;
  // 'connected' has been dealt with above and is here so that any state can index the map.
  // 'expired' makes the QR code offer the refresh that calls `begin`.
  const status = { expired: 'expired', scanned: 'scanned', waiting: 'active', connected: 'active' } as const;
  return (
    <div style={{ display: 'grid', justifyItems: 'center', gap: 12 }}>
      {login?.code ? (
        <QRCode value={login.code} size={220} status={status[login.state]} onRefresh={begin} />
      ) : (
        <Spin style={{ margin: 96 }} />
      )}
      <span aria-live="polite">{t(`wechat.states.${login?.state ?? 'waiting'}`)}</span>
    </div>
  );
}

/** A code with which people bind themselves to the bot. */
export function BindingCode({ channel, onClose }: DialogProps) {
  const { t } = useTranslation('pages/agentChannels');
  return (
    <BasicModal
      open={channel !== undefined}
      title={t('wechat.bindingCode')}
      width={420}
      showFooter={false}
      onCancel={onClose}
    >
      {channel && <Code channel={channel} />}
    </BasicModal>
  );
}

function Code({ channel }: { channel: ChannelConfig }) {
  const { t } = useTranslation('pages/agentChannels');
  const { value, hasFailed, reload } = useLoaded(channel.id, () => quietAgentApi.createWechatBindingCode(channel.id));
  if (hasFailed) return <LoadFailed title={t('wechat.noCode')} onRetry={reload} />;
  if (!value) return <Spin />;
  // The lifetime is turned from seconds into whole minutes: 90 gives 2, and a missing value counts
  // as 600, which gives 10.
  return (
    <>
      <Typography.Title level={2} copyable={{ text: value.code }} code>
        {value.code}
      </Typography.Title>
      <p className="yqt-admin-note">
        {t('wechat.bindingHint', { minutes: Math.round((value.expires_in ?? 600) / 60) })}
      </p>
    </>
  );
}
