import { ExportOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type Ref, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { openAddress } from '../../../platform/openAddress';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import type { ViewerHandle } from '../../../shell/ui/viewers';
import { ownRouteOf } from '../../viewers/LinkTarget';
import './outside.css';

interface OutsidePageProps {
  address: string;
  title: string;
  ref?: Ref<ViewerHandle>;
}

/** A site of others keeps its own login; a page that shares our origin would reach what is ours, and gets none. */
function sandboxOf(address: string): string {
  const isForeign = new URL(address).origin !== location.origin;
  return isForeign ? 'allow-scripts allow-forms allow-same-origin' : 'allow-scripts allow-forms';
}

/** A page of others in a frame of its own. Some refuse that: they open in a window. */
export function OutsidePage({ address, title, ref }: OutsidePageProps) {
  const { t } = useTranslation('pages/dataPortal');
  const [loads, setLoads] = useState(0);
  useImperativeHandle(ref, () => ({ refresh: () => setLoads((count) => count + 1) }));
  const opening = {
    icon: <ExportOutlined />,
    onClick: () => openAddress(address),
    children: t('xinchuangkoudakai'),
  };
  // The client's own pages run in no frame of others.
  if (ownRouteOf(address) !== undefined) {
    return <ResultPage status="info" title={title} subTitle="" extra={<Button type="primary" {...opening} />} />;
  }
  return (
    <div className="yqt-outside">
      <iframe key={loads} title={title} src={address} sandbox={sandboxOf(address)} referrerPolicy="no-referrer" />
      <p>
        <span>{t('wangyexianshibuchu')}</span>
        <Button type="link" size="small" {...opening} />
      </p>
    </div>
  );
}
