import type { PropsWithChildren } from 'react';
import { createPortal } from 'react-dom';
import './list.css';

interface FloatingBatchBarProps {
  visible: boolean;
  offsetBottom?: number;
}

/** Floats above the foot of the page while rows are selected. */
export function FloatingBatchBar({ visible, offsetBottom = 32, children }: PropsWithChildren<FloatingBatchBarProps>) {
  return createPortal(
    <div
      className={`yqt-batch-bar ${visible ? 'yqt-batch-bar-visible' : ''}`}
      style={{ bottom: offsetBottom }}
      aria-hidden={!visible}
      inert={!visible}
    >
      <div>{children}</div>
    </div>,
    document.body,
  );
}

/** Tells `ModernListLayout` that the bar places itself. */
FloatingBatchBar.isFloatingBatchBar = true;
