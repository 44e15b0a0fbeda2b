import { Button } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FileBeginning, LocalSpaceTreeNode } from '../../../../../bridge/records';
import { desktopBridge } from '../../../core/bridge';
import { BasicModal } from '../../../ui/dialog/BasicModal';
import { useMessage } from '../../../ui/feedback/ContextHolderProvier';
import { getFileIcon } from './fileIcons';

interface LocalFilePreviewProps {
  file?: LocalSpaceTreeNode;
  onClose(): void;
}

/** A look at a file of a local space, and the way to the program that the system opens it with. */
export function LocalFilePreview({ file, onClose }: LocalFilePreviewProps) {
  const { t } = useTranslation('components/layout');
  const message = useMessage();
  const [isOpening, setOpening] = useState(false);
  const opening = useRef(false);
  const read = useBeginning(file?.path);

  async function open(): Promise<void> {
    if (!file || opening.current) return;
    opening.current = true;
    setOpening(true);
    try {
      await desktopBridge()?.localSpace.openFile(file.path);
    } catch (error) {
      const reason = (error instanceof Error && error.message) || t('weizhicuowu');
      message.error(t('xitongdakaishibai', { reason }));
    } finally {
      opening.current = false;
      setOpening(false);
    }
  }

  return (
    <BasicModal
      open={file !== undefined}
      width={read ? 820 : 480}
      maskClosable
      title={
        <span className="yqt-local-preview-title">
          {getFileIcon(file?.name ?? '')}
          {file?.name}
        </span>
      }
      footer={
        <Button type="primary" loading={isOpening} onClick={() => void open()}>
          {t('yongxitongdakai')}
        </Button>
      }
      onCancel={onClose}
    >
      <p className="yqt-local-preview-path">{file?.path}</p>
      {read && <pre className="yqt-local-preview-text">{read.text}</pre>}
      {read?.isWhole === false && <p className="yqt-local-preview-path">{t('zhixianshikaitou')}</p>}
    </BasicModal>
  );
}

/** Undefined for a file that isn't text or can't be read. */
function useBeginning(path: string | undefined): FileBeginning | undefined {
  const [read, setRead] = useState<FileBeginning & { path: string }>();
  useEffect(() => {
    if (!path) return;
    let isCurrent = true;
    desktopBridge()
      ?.localSpace.readBeginning(path)
      .then(
        (beginning) => isCurrent && beginning && setRead({ ...beginning, path }),
        () => {},
      );
    return () => {
      isCurrent = false;
    };
  }, [path]);
  return read?.path === path ? read : undefined;
}
