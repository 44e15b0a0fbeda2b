/*
 * Draws the lines of a flow as SVG paths, with an arrow and a yes or no where a line has them.
 * `Lines` picks those near the viewport and places them in React Flow's moving layer, while
 * `LinePath` draws a single one and needs no canvas around it.
 */
import { useShallow, useViewportStore, ViewportPortal } from '@xyflow/react';
import { useTranslation } from 'react-i18next';
import type { CanvasLine } from './layout';

export function LinePath({ line: { path, arrow, text } }: { line: CanvasLine }) {
  const { t } = useTranslation('pages/flows');
  return (
    <g className="yqt-flow-line">
      <path d={path} />
      {arrow && <path d={arrow} data-arrow />}
      {text && (
        <text x={text.x} y={text.y} data-yes={text.yes || undefined}>
          ({t(text.yes ? 'yes' : 'no')})
        </text>
      )}
    </g>
  );
}

const CELL = 500;

/** The lines between the steps, as far as they are in view or near it: they are looked for once for each stretch. */
export function Lines({ lines }: { lines: readonly CanvasLine[] }) {
  // The edges are rounded outwards to multiples of 500, so panning renders anew only when one is
  // crossed. With x = -1200, zoom 1 and a width of 900, the view from 1200 to 2100 becomes 1000 to
  // 2500.
  const view = useViewportStore(
    useShallow(({ transform: [x, y, zoom], width, height }) => ({
      left: Math.floor(-x / zoom / CELL) * CELL,
      top: Math.floor(-y / zoom / CELL) * CELL,
      right: Math.ceil((width - x) / zoom / CELL) * CELL,
      bottom: Math.ceil((height - y) / zoom / CELL) * CELL,
    })),
  );
  const shown = lines.filter(
    ({ area }) =>
      area.left <= view.right && area.right >= view.left && area.top <= view.bottom && area.bottom >= view.top,
  );
  return (
    <ViewportPortal>
      <svg className="yqt-flow-lines" role="presentation">
        {shown.map((line) => (
          <LinePath key={line.id} line={line} />
        ))}
      </svg>
    </ViewportPortal>
  );
}
