import { Button, Drawer } from 'antd';
import { type ReactNode, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import { useUnsavedChanges } from '../../shell/ui/hooks/useUnsavedChanges';
import { HeldFields } from '../../shell/ui/saving/HeldFields';
import './parts.css';

interface EditorDrawerProps {
  open: boolean;
  title: ReactNode;
  size?: number;
  /** Whoever closes a changed editor is asked first, whatever the way. */
  isChanged: boolean;
  /** Nothing can be changed or closed meanwhile. */
  isSaving?: boolean;
  /** The words of the question. */
  unsaved?: Parameters<typeof useUnsavedChanges>[1];
  okText?: ReactNode;
  /** Without it there is nothing to save here. */
  onSave?(): unknown;
  onClose(): void;
  /** Buttons before those of the drawer. */
  footer?: ReactNode;
  children?: ReactNode;
}

/** The editor of one record, at the right of its list. Its content starts afresh with every opening. */
export function EditorDrawer(props: EditorDrawerProps) {
  const { open, title, size = 720, isChanged, isSaving = false, unsaved, okText, onSave, onClose, footer } = props;
  const { t } = useTranslation('common');
  const { leave } = useUnsavedChanges(open && isChanged, unsaved);
  const close = () => {
    if (!isSaving) void leave(onClose);
  };
  return (
    <Drawer
      open={open}
      title={title}
      size={size}
      destroyOnHidden
      onClose={close}
      className="yqt-admin-drawer"
      footer={
        <footer>
          <span>{footer}</span>
          <Button disabled={isSaving} onClick={close}>
            {onSave ? t('quxiao') : t('guanbi')}
          </Button>
          {onSave && (
            <Button type="primary" loading={isSaving} onClick={() => void onSave()}>
              {okText ?? t('baocun')}
            </Button>
          )}
        </footer>
      }
    >
      {/* Fields whose texts are still on their way hide themselves, and not the page with the drawer that is sliding in. */}
      <HeldFields isHeld={isSaving}>
        <Suspense>{props.children}</Suspense>
      </HeldFields>
    </Drawer>
  );
}
