import { useDroppable } from '@dnd-kit/core';
import type { CSSProperties, RefObject } from 'react';
import { classes } from '../../../shell/ui/classes';
import type { FieldPath } from '../lookups';
import { useBuilderActions, useBuilderStore } from '../store';
import { CanvasChildren } from './CanvasField';
import './canvas.css';

const ROOT: FieldPath = [];

/** The form as its author sees it. */
export function Canvas({ ref }: { ref: RefObject<HTMLDivElement | null> }) {
  const schema = useBuilderStore((state) => state.schema);
  const { setSelectedPath } = useBuilderActions();
  const { setNodeRef } = useDroppable({ id: 'canvas' });
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: with the keyboard Escape leads to the form
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      ref={(node) => {
        ref.current = node;
        setNodeRef(node);
      }}
      className="sb-canvas sb-canvas-drop-zone"
      onClick={() => setSelectedPath(null)}
    >
      <div
        className={classes('sb-canvas-page', schema.displayType === 'row' && 'is-beside')}
        style={{ '--sb-label-width': `${Number(schema.labelWidth) || 90}px` } as CSSProperties}
      >
        <CanvasChildren container={schema} path={ROOT} column={Number(schema.column) || 1} />
      </div>
    </div>
  );
}
