/*
 * Lists the stored accounts of one application and starts an authorisation in a separate window.
 * Accounts come from `load`, which runs on mount, when `api` changes, and again once the opened
 * window reports back. `authorise` keeps that window in a ref; the message listener compares the
 * sender with it, reloads, and hands the new or renewed account to `onChange`. Where no window
 * opened, the same address is shown as a QR code.
 */
import { ReloadOutlined, UserAddOutlined } from '@ant-design/icons';
import { App, Button, Empty, QRCode, Spin } from 'antd';
import dayjs from 'dayjs';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type Authorisation, getList, getOauthUrl, getOauthUrlIdApi } from '../../../services/authorisation';
import { openOAuth } from '../../core/windowOps';
import { isCallbackMessage } from './callbackMessage';
import '../plainButtons.css';
import './oauth.css';

interface Props {
  /** The application whose accounts are offered. */
  api: string;
  /** Its name and icon, for the header. */
  label?: string;
  icon?: ReactNode;
  /**
   * Compared with `===`, so the id must have the type that the accounts carry, or no row is
   * marked.
   */
  value?: Authorisation['id'];
  onChange?(id: Authorisation['id'], authorisation: Authorisation): void;
}

/** Picks one of the stored authorisations of an outside application, or has the user authorise a new one. */
export function OAuth({ api, label, icon, value, onChange }: Props) {
  const { t } = useTranslation('components/layout');
  const { message } = App.useApp();
  // Undefined until the first answer, which shows the spinner; an empty list shows the notice
  // instead.
  const [accounts, setAccounts] = useState<Authorisation[]>();
  /** Where a phone can authorise when no window opened here. */
  const [phoneAddress, setPhoneAddress] = useState<string>();
  // The window whose message is awaited. A ref, as a change of it need not draw anything and the
  // listener must see the latest one.
  const popup = useRef<Window | undefined>(undefined);

  const load = useCallback(async () => {
    const reply = await getList({ api });
    const list = Array.isArray(reply) ? reply : reply.results;
    setAccounts(list);
    // Returned as well, since a caller that awaits it still holds the `accounts` of its own
    // render.
    return list;
  }, [api]);

  useEffect(() => {
    // A failed read counts as no accounts, else the spinner would stay.
    load().catch(() => setAccounts([]));
  }, [load]);

  useEffect(() => {
    const finish = async ({ source, data }: MessageEvent) => {
      // Any page could send such a message: only the window that was opened here may.
      if (!popup.current || source !== popup.current || !isCallbackMessage(data)) return;
      // Cleared before the wait, so a second message from the same window is ignored while the
      // list loads.
      popup.current = undefined;
      const known = new Set(accounts?.map(({ id }) => id));
      const list = await load();
      // With accounts 1 and 2 known, token "2" picks 2 again; without a matching token, a list of
      // 1, 2, 3 yields 3 as the first unknown id.
      const added = list.find(({ id }) => String(id) === data.res.token) ?? list.find(({ id }) => !known.has(id));
      if (added) onChange?.(added.id, added);
      message.success(t('shouquanchenggong'));
    };
    window.addEventListener('message', finish);
    return () => window.removeEventListener('message', finish);
  }, [accounts, load, onChange, message, t]);

  async function authorise(account?: Authorisation) {
    const { url } = await (account ? getOauthUrlIdApi({ api, auth_id: account.id }) : getOauthUrl(api));
    popup.current = openOAuth(url);
    // A window that opened also removes the code of an earlier attempt.
    setPhoneAddress(popup.current ? undefined : url);
  }

  return (
    <section className="yqt-oauth yqt-plain-buttons">
      <header>
        {icon}
        <span>{label ?? t('xuanzezhanghao')}</span>
      </header>
      {!accounts && <Spin />}
      {accounts?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('meiyouzhanghao')} />}
      <ul>
        {accounts?.map((account) => (
          <li key={account.id} className={account.id === value ? 'yqt-oauth-selected' : undefined}>
            <button type="button" aria-pressed={account.id === value} onClick={() => onChange?.(account.id, account)}>
              <span>{account.label ?? account.id}</span>
              {account.create_time && <small>{dayjs(account.create_time).format('YYYY-MM-DD HH:mm')}</small>}
            </button>
            <Button
              type="text"
              icon={<ReloadOutlined />}
              aria-label={t('chongxinshouquan')}
              title={t('chongxinshouquan')}
              onClick={() => authorise(account).catch(() => {})}
            />
          </li>
        ))}
      </ul>
      <Button block type="dashed" icon={<UserAddOutlined />} onClick={() => authorise().catch(() => {})}>
        {t('tianjiazhanghao')}
      </Button>
      {phoneAddress && (
        <div className="yqt-oauth-code">
          <QRCode value={phoneAddress} size={160} />
          <span>{t('saomashouquan')}</span>
        </div>
      )}
    </section>
  );
}
