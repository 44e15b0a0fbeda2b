/*
 * Lets the user pick an organisation from the store's list, or join or create one in a second
 * view. All three ways pass a request to enter, which stores the new token and hands the result to
 * selectOrgsSuccess. The account token from the login page goes along when joining or creating,
 * for an account that has no organisation yet.
 */
import { LeftOutlined } from '@ant-design/icons';
import { App, Button, Input, Spin } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  chooseOrgAPI,
  createOrgAPI,
  JoinOrgAccountTokneAPI,
  type OrgChoiceResult,
  type OrgRecord,
} from '../../../services/account';
import { selectOrgs } from '../../core/auth';
import { failureText } from '../../core/failures';
import { storage } from '../../core/storage';
import { useAppStore } from '../../core/store';
import { SvgAddOrg, SvgCreateOrg, SvgJoinOrg } from '../login/icons';
import { OrgList } from '../login/OrgList';
import { useLoginPage } from './LoginContext';

const NAME_TAKEN = 1002;

/** Which organisation to enter; one can also join another by invitation or create one. */
export function Orgs() {
  const { t } = useTranslation('pages/login');
  const { message } = App.useApp();
  const { setType, accountToken, selectOrgsSuccess } = useLoginPage();
  const orgs = useAppStore(selectOrgs);
  // Without organisations there is nothing to list, so the view for joining and creating comes
  // first. This is just the initial value; later the buttons switch it.
  const [adding, setAdding] = useState(orgs.length === 0);
  const [busy, setBusy] = useState(false);

  // Runs one request and enters with its result. The explain function may turn a failure into a
  // text of its own; undefined falls back to failureText.
  async function enter(request: () => Promise<OrgChoiceResult>, explain: (failure: unknown) => string | undefined) {
    setBusy(true);
    try {
      const result = await request();
      // Stored before selectOrgsSuccess runs; a result without a token leaves the stored one in
      // place.
      if (result.token) storage.set('token', result.token);
      await selectOrgsSuccess(result);
    } catch (failure) {
      message.error(explain(failure) ?? (await failureText(failure)));
      // Set back after a failure only: on success the spinner stays, so nobody can choose a second
      // time while the application is being entered.
      setBusy(false);
    }
  }

  const choose = (org: OrgRecord) =>
    enter(
      () => chooseOrgAPI({ id: org.id }),
      () => undefined,
    );

  // The code arrives trimmed, so one of blanks alone is empty and is refused here without a
  // request.
  function join(invite_code: string) {
    if (!invite_code) return void message.error(t('code_not_empty'));
    void enter(
      () => JoinOrgAccountTokneAPI({ invite_code, accountToken }),
      () => undefined,
    );
  }

  function create(name: string) {
    if (!name) return void message.error(t('create_fail'));
    // This one code gets a text about the taken name; every other failure keeps its general text.
    const isTaken = (failure: unknown) => (failure as { code?: unknown } | undefined)?.code === NAME_TAKEN;
    void enter(
      () => createOrgAPI({ name, accountToken }),
      (failure) => (isTaken(failure) ? t('org_exist') : undefined),
    );
  }

  // Goes back to the list if there is one. With no organisations the adding view is the first, so
  // the way leads to the password login.
  const back = () => (adding && orgs.length ? setAdding(false) : setType('password'));
  return (
    <Spin spinning={busy}>
      <div className="yqt-orgs">
        <header>
          <Button type="text" icon={<LeftOutlined />} aria-label={t('fanhui')} onClick={back} />
          <h2>
            {t(adding ? 'jiaru' : 'xuanze')} <em>{t('zuzhi')}</em>
          </h2>
        </header>
        {adding ? (
          <div className="yqt-orgs-new">
            <NewOrgCard icon={<SvgJoinOrg />} title={t('jiaruzuzhi')} hint={t('yaoqingma')} onSubmit={join} />
            <NewOrgCard
              icon={<SvgCreateOrg />}
              title={t('chuangjianzuzhi')}
              hint={t('zuzhimingcheng')}
              onSubmit={create}
            />
          </div>
        ) : (
          <OrgList orgs={orgs} onChoose={choose}>
            <button type="button" onClick={() => setAdding(true)}>
              <SvgAddOrg />
              <span>{t('tianjiazuzhi')}</span>
            </button>
          </OrgList>
        )}
      </div>
    </Spin>
  );
}

interface NewOrgCardProps {
  icon: ReactNode;
  title: string;
  hint: string;
  onSubmit(text: string): void;
}

function NewOrgCard({ icon, title, hint, onSubmit }: NewOrgCardProps) {
  const [text, setText] = useState('');
  // Enter key and button both come through here, so either way the text is trimmed.
  const submit = () => onSubmit(text.trim());
  return (
    <section>
      <div>
        <h3>{title}</h3>
        <Input
          placeholder={hint}
          aria-label={hint}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onPressEnter={submit}
        />
      </div>
      <button type="button" className="yqt-orgs-enter" aria-label={title} onClick={submit}>
        {icon}
      </button>
    </section>
  );
}
