import type { MenuProps } from 'antd';
import { type ReactNode, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { ChoiceMenu } from './ChoiceMenu';

interface MoreMenuProps {
  /** Names the button. */
  label: string;
  icon: ReactNode;
  className?: string;
  items(): MenuProps['items'];
  onOpenChange?(isOpen: boolean): void;
}

/** The "more" button of a row. Lists draw many of them, so the menu itself comes with the first click, which is repeated. */
export function MoreMenu({ label, icon, className, items, onOpenChange }: MoreMenuProps) {
  const opener = useRef<HTMLButtonElement>(null);
  const [hasMenu, setHasMenu] = useState(false);
  function openMenu(): void {
    flushSync(() => setHasMenu(true));
    opener.current?.focus();
    opener.current?.click();
  }
  const button = (
    <button
      ref={opener}
      type="button"
      className={className}
      aria-label={label}
      aria-haspopup="menu"
      onClick={hasMenu ? undefined : openMenu}
    >
      {icon}
    </button>
  );
  if (!hasMenu) return button;
  return (
    <ChoiceMenu placement="bottomRight" menu={{ items: items() }} onOpenChange={onOpenChange}>
      {button}
    </ChoiceMenu>
  );
}
