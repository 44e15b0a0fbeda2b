import { Dropdown, type DropdownProps } from 'antd';
import { useRef, useState } from 'react';

/**
 * The menu of a button. Opened by keyboard it takes the focus, so that the arrow keys choose at once, and gives it back:
 *
 *   <ChoiceMenu menu={{ items }}><Button>{t('gengduo')}</Button></ChoiceMenu>
 */
export function ChoiceMenu({ menu, trigger = ['click'], onOpenChange, ...dropdown }: DropdownProps) {
  const opener = useRef<Element>(null);
  const [isByKeyboard, setByKeyboard] = useState(false);
  const giveFocusBack = () => opener.current instanceof HTMLElement && opener.current.focus();
  return (
    <Dropdown
      {...dropdown}
      trigger={trigger}
      autoFocus={isByKeyboard}
      destroyOnHidden // else it begins at the entry chosen last
      onOpenChange={(isOpen, info) => {
        if (isOpen) {
          opener.current = document.activeElement;
          setByKeyboard(opener.current?.matches(':focus-visible') ?? false);
        } else if (isByKeyboard && info.source === 'trigger') giveFocusBack(); // Escape or Tab
        onOpenChange?.(isOpen, info);
      }}
      menu={{
        ...menu,
        onClick(choice) {
          choice.domEvent.preventDefault(); // else Enter would press the button that has the focus next
          giveFocusBack();
          menu?.onClick?.(choice);
        },
      }}
    />
  );
}
