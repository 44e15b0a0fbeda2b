/*
 * Asks which organisation to enter and covers the list with a spinner while the choice is carried
 * out, so that a second click does not start another.
 */
import { LeftOutlined } from '@ant-design/icons';
import { Button, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { OrgRecord } from '../../../services/account';
import { OrgList } from './OrgList';

interface Props {
  orgs: OrgRecord[];
  onChoose(org: OrgRecord): Promise<void>;
  onBack(): void;
}

export function OrgChoice({ orgs, onChoose, onBack }: Props) {
  const { t } = useTranslation('pages/login');
  const [busy, setBusy] = useState(false);
  const choose = (org: OrgRecord) => {
    setBusy(true);
    // Ends the waiting on failure too, so the user can choose another organisation or the same one
    // again.
    void onChoose(org).finally(() => setBusy(false));
  };
  return (
    <main className="yqt-org-choice">
      <Button type="text" icon={<LeftOutlined />} onClick={onBack}>
        {t('fanhui')}
      </Button>
      <h1>{t('xuanzezuzhi')}</h1>
      <p>{t('xuanzezuzhishuoming')}</p>
      <Spin spinning={busy}>
        <OrgList orgs={orgs} onChoose={choose} />
      </Spin>
    </main>
  );
}
