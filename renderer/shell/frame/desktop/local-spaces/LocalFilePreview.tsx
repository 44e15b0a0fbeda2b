import { Button } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { LocalSpaceTreeNode } from '../../../../../bridge/records';
import { desktopBridge } from '../../../core/bridge';
import { BasicModal } from '../../../ui/dialog/BasicModal';
import { useMessage } from '../../../ui/feedback/ContextHolderProvier';
import { getFileIcon } from './fileIcons';

const READABLE = /\.(txt|md|markdown|csv|tsv|json|xml|ya?ml|toml|ini|conf|sql|py|js|ts|html?|css|sh|log)$/i;
const LONGEST_TEXT = 100_000;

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
  const text = useFileText(file?.path);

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
      width={text === undefined ? 480 : 820}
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
      {text !== undefined && <pre className="yqt-local-preview-text">{text}</pre>}
    </BasicModal>
  );
}

/** Undefined for a file that isn't text or can't be read. */
function useFileText(path: string | undefined): string | undefined {
  const [read, setRead] = useState<{ path: string; text: string }>();
  useEffect(() => {
    if (!path || !READABLE.test(path)) return;
    let isCurrent = true;
    desktopBridge()
      ?.file.readFile(path)
      .then(
        (text) => isCurrent && setRead({ path, text: text.slice(0, LONGEST_TEXT) }),
        () => {},
      );
    return () => {
      isCurrent = false;
    };
  }, [path]);
  return read?.path === path ? read?.text : undefined;
}
