import { Splitter } from 'antd';
import type { CSSProperties, ReactNode } from 'react';
import './splitter.css';

type Size = number | string;

interface SplitterLayoutProps {
  leftPanel: ReactNode;
  rightPanel: ReactNode;
  leftHeader?: ReactNode;
  rightHeader?: ReactNode;
  /** A number is in px, a text such as "20%" a share of the width. */
  leftDefaultSize?: Size;
  leftMinSize?: Size;
  leftMaxSize?: Size;
  rightDefaultSize?: Size;
  rightMinSize?: Size;
  rightMaxSize?: Size;
  style?: CSSProperties;
  draggerIcon?: ReactNode;
  /** Hears of the new widths in px once the user lets the divider go. */
  onResizeEnd?(widths: number[]): void;
}

/** Two panels side by side with a divider to drag. Beside a panel sized in px, the other one takes what is left. */
export function SplitterLayout({
  leftPanel,
  rightPanel,
  leftHeader,
  rightHeader,
  leftDefaultSize = '20%',
  leftMinSize = '10%',
  leftMaxSize = '50%',
  rightDefaultSize = '80%',
  rightMinSize = '50%',
  rightMaxSize = '90%',
  style,
  draggerIcon = <span className="yqt-splitter-handle" />,
  onResizeEnd,
}: SplitterLayoutProps) {
  const left = { defaultSize: leftDefaultSize, min: leftMinSize, max: leftMaxSize };
  const right = { defaultSize: rightDefaultSize, min: rightMinSize, max: rightMaxSize };
  const isLeftFixed = typeof leftDefaultSize === 'number';
  const isRightFixed = typeof rightDefaultSize === 'number' && !isLeftFixed;
  return (
    <Splitter className="yqt-splitter" style={style} draggerIcon={draggerIcon} onResizeEnd={onResizeEnd}>
      <Splitter.Panel {...(!isRightFixed && left)}>
        {leftHeader}
        <div className="yqt-splitter-content">{leftPanel}</div>
      </Splitter.Panel>
      <Splitter.Panel {...(!isLeftFixed && right)}>
        {rightHeader}
        <div className="yqt-splitter-content">{rightPanel}</div>
      </Splitter.Panel>
    </Splitter>
  );
}
