import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { fillErrorPanel } from '../../../../charts/core/frame/errorPanel';
import { type ElementWrapper, h } from '../../../../widgets/base/h';

/** What a control shows while it has nothing to offer. It is hidden at first. */
export function createEmptyStatus(text: string): ElementWrapper {
  const panel = h('div', `${cssPrefix}-chart_error ${cssPrefix}-control_empty`);
  fillErrorPanel(panel, { description: text });
  return panel.hide();
}
