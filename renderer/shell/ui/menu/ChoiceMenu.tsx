import { Dropdown, type DropdownProps, type MenuProps } from 'antd';
import { useRef, useState } from 'react';

type Items = NonNullable<MenuProps['items']>;
type Choose = NonNullable<MenuProps['onClick']>;

/** The entries of a menu that do something before they are chosen. */
const preceded = (items: Items, first: Choose): Items =>
  items.map((item) => {
    if (!item || ('type' in item && item.type === 'divider')) return item;
    if ('children' in item) return { ...item, children: preceded(item.children ?? [], first) } as typeof item;
    const { onClick } = item as { onClick?: Choose };
    return {
      ...item,
      onClick(choice: Parameters<Choose>[0]) {
        first(choice);
        onClick?.(choice);
      },
    };
  });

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
        // First of all, since a dialog that an entry opens takes it from there, and gives it back itself.
        items: preceded(menu?.items ?? [], ({ domEvent }) => {
          domEvent.preventDefault(); // else Enter would press the button that has the focus next
          giveFocusBack();
        }),
      }}
    />
  );
}
