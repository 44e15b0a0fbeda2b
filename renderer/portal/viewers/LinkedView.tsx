import { ArrowLeftOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type PropsWithChildren, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PenetrationConfig } from '../../contracts/dashboard';
import { linkDialogSize } from '../../dashboard/records/penetration';
import { openAddress } from '../../platform/openAddress';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { LinkTarget } from './LinkTarget';
import { useLinkMode } from './linkMode';
import { openByMode, openByType } from './openByType';
import './viewers.css';

export interface LinkHandle {
  /** Opens the address to which a click has led, where its author wanted it. */
  open(content: PenetrationConfig, address: string): void;
}

interface OpenLink {
  content: PenetrationConfig;
  address: string;
}

interface LinkedViewProps {
  /** What is shown. Links opened from another report close with it. */
  subject: unknown;
  name?: string;
  ref?: Ref<LinkHandle>;
}

/** A dialog is as high as what is in it, so a share of its height would be nothing. */
const shareOfWindow = (height: number | string | undefined) =>
  typeof height === 'string' ? height.replace(/%$/, 'vh') : height;

/** Around a report: its links open in its place, with a way back, or in a dialog over it. */
export function LinkedView({ subject, name, ref, children }: PropsWithChildren<LinkedViewProps>) {
  const { t } = useTranslation('components/viewer');
  const mode = useLinkMode();
  const root = useRef<HTMLDivElement>(null);
  const [links, setLinks] = useState<{ of: unknown; inPlace?: OpenLink; dialog?: OpenLink }>({ of: subject });
  const { inPlace, dialog } = links.of === subject ? links : {};
  useImperativeHandle(ref, () => ({
    open(content, address) {
      const openers = {
        element: root.current,
        openAddress,
        showInPlace: () => setLinks({ of: subject, inPlace: { content, address } }),
        showInDialog: () => setLinks({ of: subject, inPlace, dialog: { content, address } }),
      };
      (mode === 'application' ? openByMode : openByType)(content, address, openers);
    },
  }));

  const size = dialog && linkDialogSize(dialog.content);
  return (
    <div ref={root} className="yqt-viewer">
      {inPlace && (
        <div className="yqt-viewer-place">
          <Button type="text" icon={<ArrowLeftOutlined />} onClick={() => setLinks({ of: subject })}>
            {t('fanhui', { name })}
          </Button>
          <div>
            <LinkTarget address={inPlace.address} title={inPlace.content.reportName} />
          </div>
        </div>
      )}
      <div className="yqt-viewer-main" hidden={Boolean(inPlace)}>
        {children}
      </div>
      <BasicModal
        open={Boolean(dialog)}
        title={dialog?.content.reportName || t('lianjie')}
        width={size?.width}
        bodyStyle={{ height: shareOfWindow(size?.height) }}
        maskClosable
        showFooter={false}
        onCancel={() => setLinks({ of: subject, inPlace })}
      >
        {dialog && <LinkTarget address={dialog.address} title={dialog.content.reportName} />}
      </BasicModal>
    </div>
  );
}
