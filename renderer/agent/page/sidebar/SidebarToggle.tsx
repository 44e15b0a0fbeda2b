import { MenuFoldOutlined, MenuUnfoldOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';

interface SidebarToggleProps {
  isOpen: boolean;
  /** The user has just pressed its counterpart, which is gone. */
  takesFocus: boolean;
  onToggle(): void;
}

/** Stands in the list of conversations while that is open, else in the head of the chat. */
export function SidebarToggle({ isOpen, takesFocus, onToggle }: SidebarToggleProps) {
  const { t } = useTranslation('pages/dataApplication');
  const label = t(isOpen ? 'aiAgent.hideSidebar' : 'aiAgent.showSidebar');
  return (
    <button
      type="button"
      className="chat-sdk-icon-button"
      title={label}
      aria-label={label}
      aria-expanded={isOpen}
      // biome-ignore lint/a11y/noAutofocus: it takes over from its counterpart
      autoFocus={takesFocus}
      onClick={onToggle}
    >
      {isOpen ? <MenuFoldOutlined /> : <MenuUnfoldOutlined />}
    </button>
  );
}
