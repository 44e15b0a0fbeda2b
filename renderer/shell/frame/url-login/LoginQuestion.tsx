import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { showHidden } from '../../../kernel/hiddenCharacters';
import type { LoginResult } from '../../../services/account';
import { auth, getAccountMe, type User } from '../../core/auth';
import { ResultPage } from '../../core/pages/ResultPage';

interface Props {
  /** Who is logged in here. */
  present: User;
  /** Whose login the address carries. */
  next?: User;
  onStay(): void;
  onChange(): void;
}

/** Anybody can write an address that logs its reader in, so it takes nobody's login away without this question. */
export function LoginQuestion({ present, next, onStay, onChange }: Props) {
  const { t } = useTranslation('pages/login');
  const names = { present: nameOf(present), next: nameOf(next) };
  return (
    <ResultPage
      status="warning"
      title={t('link.huanzhanghao')}
      subTitle={t('link.huanzhanghaoshuoming', names)}
      extra={
        <>
          <Button type="primary" onClick={onStay}>
            {t('link.jixu', { name: names.present })}
          </Button>
          <Button onClick={onChange}>{t('link.qiehuan', { name: names.next })}</Button>
        </>
      }
    />
  );
}

/** Everybody may give himself another's name. The one for the login belongs to a single account. */
const nameOf = ({ name, username }: User = {}) =>
  showHidden(name && username ? `${name} (${username})` : name || username || '');

/** Who is logged in here, if that is somebody else. A new window may not know yet who it is. */
export async function readOther({ token, user }: LoginResult): Promise<User | undefined> {
  if (!auth.get().isAuthenticated) return undefined;
  const withToken = { headers: { Authorization: `token ${token}` }, skipErrorMessage: true };
  const next = user ?? (token ? await getAccountMe(withToken).catch(() => undefined) : undefined);
  const present = auth.get().user ?? (await getAccountMe({ skipErrorMessage: true }).catch((): User => ({})));
  const isOther = auth.get().isAuthenticated && String(present.id) !== String(next?.id);
  return isOther ? present : undefined;
}
