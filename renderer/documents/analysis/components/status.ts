import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';

export type ComponentStatus = 'loading' | 'empty' | 'idle' | 'error' | 'ready';

/** By this mark the export knows what still loads. */
export const STATUS = 'data-component-runtime-status';

/** Says over the place of a chart why there is none. A ready one says nothing. */
export function setEmbeddedComponentStatus(
  preview: HTMLElement,
  status: ComponentStatus,
  message = '',
  onRetry?: () => void,
): void {
  for (const known of preview.querySelectorAll(`:scope > [${STATUS}]`)) known.remove();
  if (status === 'ready') return;
  const overlay = h('div')
    .attr({ [STATUS]: status, role: status === 'error' ? 'alert' : 'status' })
    .children(h('span').attr('data-component-status-indicator', status), h('span').innerText(message));
  if (onRetry) overlay.child(h('button').attr('type', 'button').innerText(displayText('重试')).on('click', onRetry));
  preview.append(overlay.el);
}
