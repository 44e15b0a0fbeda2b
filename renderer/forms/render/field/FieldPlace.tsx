import { Form, Popover } from 'antd';
import { createContext, type ReactNode, useState } from 'react';

/**
 * Where fields stand: in a "cell" of a table there is room for the control alone, and those that are there for the
 * "check" before a submit show nothing at all.
 */
export const FieldPlace = createContext<'form' | 'cell' | 'check'>('form');

/** A control with its first error, which shows above the cell while the pointer is over it. */
export function CellFrame({ children }: { children: ReactNode }) {
  const { errors = [] } = Form.Item.useStatus() as { errors?: ReactNode[] };
  const [isInside, setInside] = useState(false);
  const [error] = errors;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only tells more about the control in it
    <div className="fr-table-cell-content" onMouseEnter={() => setInside(true)} onMouseLeave={() => setInside(false)}>
      {children}
      {error && (
        <Popover classNames={{ root: 'fr-popover-error' }} placement="topRight" open={isInside} content={error}>
          <span className="fr-table-cell-corner" />
        </Popover>
      )}
    </div>
  );
}
