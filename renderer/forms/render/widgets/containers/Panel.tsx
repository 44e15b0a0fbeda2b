/*
 * Puts a group of fields under a title that opens and closes, or in a plain box if it has no
 * title. `isOpen` alone decides what `Collapse` shows; it is set by the user's click and by the
 * callback given to `useShown`.
 */
import { DownOutlined } from '@ant-design/icons';
import { Collapse } from 'antd';
import type { CSSProperties } from 'react';
import { useState } from 'react';
import { useShown } from '../../field/useShown';
import { type ContainerProps, registerWidget } from '../../registry';

interface PanelProps extends ContainerProps {
  /** Whether the panel starts open. */
  collapsed?: boolean;
  bordered?: boolean;
  ghost?: boolean;
  style?: CSSProperties;
}

/** A group under a title that opens and closes. Its fields are always there, so that they are checked too. */
function Panel({
  title,
  description,
  collapsed = true,
  bordered = false,
  ghost = true,
  style,
  children,
  addons,
}: PanelProps) {
  // Only an explicit false starts closed. Later changes of `collapsed` have no effect, since the
  // state takes its first value only.
  const [isOpen, setOpen] = useState(collapsed !== false);
  // Has to stay above the return for a missing title, because React needs the same hooks in the
  // same order at each render.
  useShown(addons, () => setOpen(true));
  // Without a title there is no header text to click, so the fields stand open.
  if (!title) {
    return (
      <div className="fr-box" style={style}>
        {children}
      </div>
    );
  }
  return (
    <Collapse
      className="fr-obj-collapse"
      style={style}
      bordered={bordered}
      ghost={ghost}
      activeKey={isOpen ? ['panel'] : []}
      onChange={(keys) => setOpen(keys.length > 0)}
      expandIcon={({ isActive }) => (
        <span className="expand-icon-box">
          <DownOutlined rotate={isActive ? 0 : -90} style={{ fontSize: 16 }} />
        </span>
      )}
      items={[
        {
          key: 'panel',
          forceRender: true,
          label: (
            <>
              <span className="collapse-title">{title}</span>
              {description && <span className="fr-header-desc">{description}</span>}
            </>
          ),
          children,
        },
      ]}
    />
  );
}

for (const widget of ['collapse', 'map']) registerWidget({ widget, component: Panel });
