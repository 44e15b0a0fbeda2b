import { LeftOutlined, RightOutlined } from '@ant-design/icons';
import { Avatar, Button, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { OrgRecord } from '../../../services/account';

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
    return onChoose(org).finally(() => setBusy(false));
  };
  return (
    <main className="yqt-login yqt-org-choice">
      <Button type="text" icon={<LeftOutlined />} onClick={onBack} className="yqt-login-back">
        {t('fanhui')}
      </Button>
      <h1>{t('xuanzezuzhi')}</h1>
      <p>{t('xuanzezuzhishuoming')}</p>
      <Spin spinning={busy}>
        <ul>
          {orgs.map((org) => (
            <li key={org.id}>
              <button type="button" onClick={() => choose(org)}>
                <Avatar shape="square">{org.name.slice(0, 1)}</Avatar>
                <span>{org.name}</span>
                <RightOutlined />
              </button>
            </li>
          ))}
        </ul>
      </Spin>
    </main>
  );
}
