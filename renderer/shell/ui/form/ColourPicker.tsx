import { ColorPicker, type ColorPickerProps } from 'antd';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';

/** The library's colour field, which the keyboard reaches too: Enter opens it at the colour's text, Escape leads back. */
export function ColourPicker(props: ColorPickerProps) {
  const [isOpen, setOpen] = useState(false);
  /** Where the keyboard came from; nothing after a click. */
  const origin = useRef<HTMLElement>(undefined);
  const changeOpen = (open: boolean) => {
    const from = document.activeElement;
    origin.current = open && from instanceof HTMLElement && from.matches(':focus-visible') ? from : undefined;
    setOpen(open);
  };
  // The library hands them to the box that it draws.
  const box = {
    role: 'button',
    tabIndex: props.disabled ? -1 : 0,
    'aria-expanded': isOpen,
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (props.disabled || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      origin.current = event.currentTarget;
      setOpen(true);
    },
  };
  const leave = () => {
    const from = origin.current;
    changeOpen(false);
    from?.focus();
  };
  return (
    <ColorPicker
      {...box}
      {...props}
      open={isOpen}
      onOpenChange={changeOpen}
      destroyOnHidden
      panelRender={(panel) => (
        <Panel takesFocus={origin.current !== undefined} onLeave={leave}>
          {panel}
        </Panel>
      )}
    />
  );
}

function Panel({ takesFocus, onLeave, children }: { takesFocus: boolean; onLeave(): void; children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (takesFocus)
      element.current?.querySelector<HTMLElement>('input:not([role="combobox"])')?.focus({ preventScroll: true });
  }, [takesFocus]);
  return (
    <div
      ref={element}
      role="dialog"
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.stopPropagation(); // a dialog around the field stays open
        onLeave();
      }}
    >
      {children}
    </div>
  );
}
