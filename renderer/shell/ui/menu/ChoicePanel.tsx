import { Popover, type PopoverProps } from 'antd';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';

type Look = 'placement' | 'align' | 'autoAdjustOverflow' | 'title' | 'styles';

interface ChoicePanelProps extends Pick<PopoverProps, Look> {
  /** The button. */
  children: ReactNode;
  content(close: () => void): ReactNode;
  onOpenChange?(isOpen: boolean): void;
}

/** The user has closed the panel by going on somewhere else. */
const isInAnotherField = () => !document.activeElement?.matches('body, .yqt-choice-panel, .yqt-choice-panel *');

/** A panel with fields that opens from a button, and gives the focus back to where it was opened. */
export function ChoicePanel({ children, content, onOpenChange, ...place }: ChoicePanelProps) {
  const opener = useRef<Element>(null);
  const [isOpen, setOpen] = useState(false);
  const [isPlaced, setPlaced] = useState(false);
  const wantsFocus = useRef(false);
  function change(next: boolean) {
    wantsFocus.current = next;
    if (next) opener.current = document.activeElement;
    else if (!isInAnotherField() && opener.current instanceof HTMLElement) opener.current.focus();
    setOpen(next);
    onOpenChange?.(next);
  }
  const close = () => change(false);
  return (
    <Popover
      {...place}
      trigger="click"
      arrow={false}
      destroyOnHidden
      open={isOpen}
      onOpenChange={change}
      afterOpenChange={setPlaced}
      content={
        <PanelBody wantsFocus={wantsFocus} isPlaced={isPlaced} onClose={close}>
          {content(close)}
        </PanelBody>
      }
    >
      {children}
    </Popover>
  );
}

interface PanelBodyProps {
  children: ReactNode;
  /** False while it fades away, drawn as it was. */
  wantsFocus: RefObject<boolean>;
  /** It has reached its place. Before, it may be hidden, and then it loses the focus. */
  isPlaced: boolean;
  onClose(): void;
}

function PanelBody({ children, wantsFocus, isPlaced, onClose }: PanelBodyProps) {
  const panel = useRef<HTMLDivElement>(null);

  // The first field may only come when something has been read.
  useEffect(() => {
    const element = panel.current!;
    const takeFocus = () => {
      const { activeElement } = document;
      const hasFocus = activeElement !== element && element.contains(activeElement);
      if (hasFocus || !wantsFocus.current) return;
      const first = ['[type=radio]:checked', 'input:enabled', 'button:enabled'].map((kind) =>
        element.querySelector<HTMLElement>(kind),
      );
      (first.find((field) => field !== null) ?? element).focus({ preventScroll: true });
    };
    const watch = new MutationObserver(takeFocus);
    watch.observe(element, { childList: true, subtree: true });
    takeFocus();
    return () => watch.disconnect();
  }, [wantsFocus, isPlaced]);

  /** Whoever is at work here goes where he likes, also while the fields around him change. */
  const begin = () => {
    wantsFocus.current = false;
  };

  /** Before and behind the fields: the panel lies behind all else on the page, so who tabs on goes back to its button. */
  // biome-ignore lint/a11y/noNoninteractiveTabindex: it is only passed
  const edge = <span tabIndex={0} data-edge />;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape closes it from anywhere inside
    <div
      ref={panel}
      tabIndex={-1}
      className="yqt-choice-panel"
      onFocus={({ target, relatedTarget }) => {
        if ('edge' in target.dataset && relatedTarget !== panel.current) onClose();
      }}
      onPointerDown={begin}
      onKeyDown={(event) => {
        begin();
        if (event.key !== 'Escape') return;
        event.stopPropagation();
        onClose();
      }}
    >
      {edge}
      {children}
      {edge}
    </div>
  );
}
