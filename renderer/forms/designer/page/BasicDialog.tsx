/*
 * Wraps `BasicModal` with a header button that switches between a normal and a window-filling
 * size. The one state, `isFull`, decides width, position, icon and the height given to `children`,
 * which is a function so that the content can fit itself to the present size.
 */
import { FullscreenExitOutlined, FullscreenOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal, type BasicModalProps } from '../../../shell/ui/dialog/BasicModal';

interface BasicDialogProps extends Omit<BasicModalProps, 'children'> {
  /** Between the title and the buttons of the header. */
  headerCenter?: ReactNode;
  /** What the dialog shows; it learns how high it may be. */
  children(height: string): ReactNode;
}

/** A dialog that can fill the window. */
export function BasicDialog({ title, headerCenter, children, width = 640, ...modal }: BasicDialogProps) {
  // The other props go to the modal first, so the width, style and title set here win over any
  // among them.
  const { t } = useTranslation('pages/formDesigner');
  const [isFull, setFull] = useState(false);
  // Names what a click will do, not the present state.
  const label = t(isFull ? 'dialog.exitFullscreen' : 'dialog.fullscreen');
  return (
    <BasicModal
      {...modal}
      width={isFull ? 'calc(100vw - 32px)' : width}
      modalStyle={isFull ? { top: 16, maxWidth: 'none' } : { top: 48 }}
      title={
        <div className="sb-dialog-title">
          <span>{title}</span>
          <span>{headerCenter}</span>
          <Button
            type="text"
            size="small"
            icon={isFull ? <FullscreenExitOutlined /> : <FullscreenOutlined />}
            aria-label={label}
            title={label}
            onClick={() => setFull(!isFull)}
          />
        </div>
      }
    >
      {children(isFull ? 'calc(100vh - 200px)' : '420px')}
    </BasicModal>
  );
}
