import { resolveColorForDom } from '../../charts/core/theme/domStyles';
import { cleanDrawing } from '../../kernel/html/cleanDrawing';
import { isRecord } from '../../kernel/records';
import { type ElementWrapper, h } from '../../widgets/base/h';

const DRAWING = 1;
/** Icons that are made of lines come in this colour. */
const LINES = '[stroke="#53597B"]';

/** An icon that an author chose: a drawing in its colour, or the address of a picture. */
export function authorIcon(icon: unknown, className: string): ElementWrapper | null {
  if (!isRecord(icon) || !icon.name) return null;
  if (Number(icon.type) !== DRAWING) return h('img', className).attr({ src: String(icon.name), alt: '' });
  const holder = h('div', className).html(cleanDrawing(icon.name));
  const colour = resolveColorForDom(icon.color);
  const lines = colour ? [...holder.el.querySelectorAll(LINES)] : [];
  for (const line of lines) line.setAttribute('stroke', colour);
  if (colour && lines.length === 0) holder.el.firstElementChild?.setAttribute('fill', colour);
  return holder;
}
