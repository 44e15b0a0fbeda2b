/*
 * Shows one file of a local space in a dialog, with a button that opens it in the system's
 * program. The path drives the reading: useContent asks the desktop bridge for the beginning of a
 * text and, if there is none, for the whole file as a data address. The dialog then draws
 * whichever came back, or a line of text if neither did. The button goes to the bridge by itself
 * and doesn't wait for the reading.
 */
import { Button } from 'antd';
import { lazy, Suspense, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FileBeginning, LocalSpaceTreeNode } from '../../../../../bridge/records';
import { desktopBridge } from '../../../core/bridge';
import { BasicModal } from '../../../ui/dialog/BasicModal';
import { useMessage } from '../../../ui/feedback/ContextHolderProvier';
import { getFileIcon } from './fileIcons';

/**
 * lazy needs a module with a default export, so the named one is wrapped. The import starts when a
 * file with an address is first drawn.
 */
const FileView = lazy(async () => ({ default: (await import('../../../../agent')).FileView }));

interface LocalFilePreviewProps {
  file?: LocalSpaceTreeNode;
  onClose(): void;
}

/** A look at a file of a local space, and the way to the program that the system opens it with. */
export function LocalFilePreview({ file, onClose }: LocalFilePreviewProps) {
  const { t } = useTranslation('components/layout');
  const message = useMessage();
  const [isOpening, setOpening] = useState(false);
  // The state shows the spinner but changes only with the next render; the ref stops a second
  // click that comes before it.
  const opening = useRef(false);
  const content = useContent(file?.path);
  const { beginning, address } = content ?? {};
  const none = <p className="yqt-local-preview-none">{t('wufayulan')}</p>;

  async function open(): Promise<void> {
    if (!file || opening.current) return;
    opening.current = true;
    setOpening(true);
    try {
      await desktopBridge()?.localSpace.openFile(file.path);
    } catch (error) {
      // An Error with an empty message gets the general words too, like a thrown value that is no
      // Error.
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
      width={beginning || address ? 820 : 480}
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
      {beginning && <pre className="yqt-local-preview-text">{beginning.text}</pre>}
      {beginning?.isWhole === false && <p className="yqt-local-preview-path">{t('zhixianshikaitou')}</p>}
      {content && !beginning && !address && none}
      {file && address && (
        <div className="yqt-local-preview-file">
          <Suspense>
            <FileView filename={file.name} address={address} fallback={none} />
          </Suspense>
        </div>
      )}
    </BasicModal>
  );
}

interface Content {
  path: string;
  /** Of a text, which may be long. */
  beginning?: FileBeginning;
  /** Under which the views of other kinds find the whole file. */
  address?: string;
}

/** Undefined while the file is read. */
function useContent(path: string | undefined): Content | undefined {
  const [content, setContent] = useState<Content>();
  useEffect(() => {
    if (!path) return;
    // A slow read of the previous path may end after the next one has begun; its result is then
    // dropped.
    let isCurrent = true;
    // A failed read becomes content with the path alone, so the dialog says that there is no
    // preview instead of seeming to read on.
    readContent(path)
      .catch(() => ({ path }))
      .then((found) => isCurrent && setContent(found));
    return () => {
      isCurrent = false;
    };
  }, [path]);
  // The dialog keeps its width while it closes.
  return !path || content?.path === path ? content : undefined;
}

/** Only the path of a file that is too large. */
async function readContent(path: string): Promise<Content> {
  const host = desktopBridge()?.localSpace;
  const beginning = await host?.readBeginning(path);
  if (beginning) return { path, beginning };
  // Without a bridge both reads give undefined, and the result holds no more than the path.
  const file = await host?.readFile(path);
  return { path, address: file === undefined ? undefined : `data:application/octet-stream;base64,${file}` };
}
