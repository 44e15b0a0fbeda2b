/*
 * Opens what a public link leads to, for people without an account. The address carries the link's
 * sid, and a second parameter, __code, names the cookie that holds the opened share. Without a
 * matching share the entrance asks the server, with a password if needed; the answer goes into the
 * cookie and __code into the address, and the next render shows the form or report. Leaving takes
 * __code out again, which leads back to the entrance.
 */
import { LockOutlined } from '@ant-design/icons';
import { Button, Form, Input } from 'antd';
import { useEffect, useEffectEvent, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { Id } from '../../../contracts/widget';
import { isMissing } from '../../../kernel/records';
import { getShareInfo } from '../../../services/share';
import { failureStatus } from '../../../shell/core/failures';
import { isOnPhone } from '../../../shell/core/mobileRuntime';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { StatusPage } from '../../../shell/core/pages/StatusPage';
import { CookieManager, type ShareIdentity } from '../../../shell/core/shareIdentity';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { Viewer } from '../../../shell/ui/Viewer';
import { ReportView } from '../../viewers/ReportView';
import '../publishing.css';

/** What a public link opens, and what its data are asked for with. */
interface OpenedShare extends ShareIdentity {
  id: Id;
  name?: string;
  isForm: boolean;
  submit_config?: { ad_hoc_page_id?: string } | null;
}

const GONE = 404;

/** The address doesn't tell whether it leads to a report or to a form. */
async function openShare(sid: string, password: string): Promise<OpenedShare> {
  // Adds the sid and the kind of call that succeeded, because later only isForm tells which viewer
  // to use.
  const ask = async (kind: 'report' | 'form'): Promise<OpenedShare> => {
    const answer = await getShareInfo<Omit<OpenedShare, 'isForm'>>({ sid, password }, kind);
    return { ...answer, sid, isForm: kind === 'form' };
  };
  // The report call comes first, and only a 404 leads on to the form call. Any other failure, such
  // as a missing password, is thrown at once; a second call would hide it behind its own answer.
  // If both calls give 404, the second one reaches the caller and counts as 'gone'.
  try {
    return await ask('report');
  } catch (failure) {
    if (failureStatus(failure) !== GONE) throw failure;
    return ask('form');
  }
}

/** The page behind a public link. Nobody has to log in for it. */
export default function SharePage() {
  const [query, setQuery] = useSearchParams();
  const sid = query.get('sid') ?? '';
  const code = query.get('__code');
  // The cookie's content is only cast, not checked, so its sid and id are compared below before it
  // is used.
  const share = code ? (CookieManager.getCookie(code) as OpenedShare | null) : null;
  if (!sid) return <ResultPage status={404} showHome={false} />;
  /** From here on the page is seen under the link's own identity, also after a reload. */
  const enter = (opened: OpenedShare) => {
    // The cookie has to be written before the address changes, because the render that follows
    // reads it by __code.
    CookieManager.setCookie(sid, opened);
    // Keeps the other parameters: sid=a&region=n becomes sid=a&region=n&__code=a. Replacing the
    // history entry means that Back doesn't return to the entrance.
    setQuery((values) => new URLSearchParams([...values, ['__code', sid]]), { replace: true });
  };
  // Sets sid as the only parameter. Without __code no share is found, so the entrance asks the
  // server again.
  const leave = () => setQuery({ sid }, { replace: true });
  // Older clients have kept one that leads nowhere.
  if (share?.sid !== sid || isMissing(share.id)) return <Entrance key={sid} sid={sid} onOpened={enter} />;
  // The link's own two parameters are taken out, and the others go to the viewer. From
  // sid=a&__code=a&region=n only region remains.
  const { sid: _sid, __code: _code, ...values } = Object.fromEntries(query);
  return <SharedItem share={share} query={values} onLeave={leave} />;
}

interface SharedItemProps {
  share: OpenedShare;
  query: Record<string, string>;
  onLeave(): void;
}

function SharedItem({ share, query, onLeave }: SharedItemProps) {
  const { t } = useTranslation('pages/publishManage');
  const item = { id: share.id, query, isPhone: isOnPhone() };
  // Forms have no pages and get no way out; the page id and the button below are for reports.
  if (share.isForm) return <Viewer kind="form" {...item} />;
  const wayOut = (
    <Button type="primary" onClick={onLeave}>
      {t('chongxindakai')}
    </Button>
  );
  return <ReportView {...item} pageId={share.submit_config?.ad_hoc_page_id} isPage wayOut={wayOut} />;
}

type Refusal = 'password_required' | 'password_wrong' | 'expired' | 'gone' | 'failed';

/**
 * Only the words that the server itself may send. 'gone' comes from the status, and 'failed' is
 * what remains.
 */
const REFUSALS: readonly string[] = ['password_required', 'password_wrong', 'expired'] satisfies Refusal[];

/** What the server says against it. */
function refusalOf(failure: unknown): Refusal {
  if (failureStatus(failure) === GONE) return 'gone';
  // The words are looked for in the response's data, or in the failure itself if it has none. The
  // name of the field doesn't matter: { detail: 'expired' } gives 'expired', and an answer with
  // none of the known words gives 'failed'.
  const { response } = failure as { response?: { data?: unknown } };
  const words = Object.values((response?.data ?? failure ?? {}) as object);
  return (words.find((word) => REFUSALS.includes(String(word))) as Refusal | undefined) ?? 'failed';
}

interface EntranceProps {
  sid: string;
  onOpened(share: OpenedShare): void;
}

/** Opens the link, and asks for its password where it has one. */
function Entrance({ sid, onOpened }: EntranceProps) {
  const { t } = useTranslation(['pages/publishManage', 'common']);
  const [password, setPassword] = useState('');
  const field = useId();
  // Undefined until the first answer, which shows the loading page. During a further try the last
  // refusal stays on screen and the button shows that it is busy.
  const [refusal, setRefusal] = useState<Refusal>();
  const [busy, open] = useSingleRun(async () => {
    try {
      onOpened(await openShare(sid, password));
    } catch (failure) {
      setRefusal(refusalOf(failure));
    }
  });
  // The first try goes out with an empty password, so an unprotected link opens without a
  // question. Once per mount is enough, because SharePage keys this component by sid and a
  // different link mounts it anew.
  useEffect(() => void open(), []);
  const isLost = refusal === 'failed';
  // An effect event sees the current state when it is called, without being a dependency of the
  // effect below.
  const again = useEffectEvent(() => void open());
  // Listens for the network only while the last try has failed for an unknown reason. What
  // onBackOnline returns serves as the cleanup when that changes or the page is left.
  useEffect(() => (isLost ? onBackOnline(again) : undefined), [isLost]);

  if (!refusal) return <LoadingPage />;
  // Both cases show the same form, and only a wrong password marks the field.
  if (refusal === 'password_required' || refusal === 'password_wrong') {
    return (
      <StatusPage fill>
        <Form className="yqt-share-entrance" layout="vertical" onFinish={() => void open()}>
          <h1>{t('xuyaoshurumima')}</h1>
          <Form.Item
            label={t('mima')}
            htmlFor={field}
            validateStatus={refusal === 'password_wrong' ? 'error' : undefined}
            help={refusal === 'password_wrong' ? t('mimacuowu') : undefined}
          >
            <Input.Password
              id={field}
              autoFocus
              autoComplete="off"
              prefix={<LockOutlined />}
              value={password}
              onChange={({ target }) => setPassword(target.value)}
            />
          </Form.Item>
          <Button block type="primary" htmlType="submit" loading={busy} disabled={!password}>
            {t('dakai')}
          </Button>
        </Form>
      </StatusPage>
    );
  }
  // Offered for 'failed' only; the other refusals tell the visitor to turn to whoever shared the
  // link.
  const retry = (
    <Button type="primary" loading={busy} onClick={() => void open()}>
      {t('common:chongshi')}
    </Button>
  );
  return (
    <ResultPage
      status={refusal === 'failed' ? 500 : refusal === 'gone' ? 404 : 'info'}
      title={t(`lianjiewuxiao.${refusal}`)}
      subTitle={refusal === 'failed' ? undefined : t('lianxifenxiangren')}
      showHome={false}
      extra={refusal === 'failed' && retry}
    />
  );
}
