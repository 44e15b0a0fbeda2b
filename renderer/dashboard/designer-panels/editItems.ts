import { deepCopy } from '../../kernel/records';
import { LmModal } from '../../widgets/modal/LmModal';
import { _buildNested } from '../records/schema/collect';
import type { PanelContext, SchemaItem } from './contracts';
import { layOut } from './layOut';
import { cssPrefix } from './toolkit';

interface Dialog {
  title: string;
  width?: number;
}

/** Asks for the values of some settings in a dialog, by their keys. It works on a copy; null means cancelled. */
export function editItems(
  { title, width }: Dialog,
  items: SchemaItem[],
  context: PanelContext,
): Promise<Record<string, unknown> | null> {
  const copy = deepCopy(items);
  const form = layOut(copy, context, () => {});
  return new Promise((resolve) => {
    const modal = new LmModal({
      title,
      width,
      content: form.el,
      className: `${cssPrefix}-dialog`,
      centered: true,
      maskClosable: false,
      onOk: () => resolve(_buildNested(copy)),
      onCancel: () => resolve(null),
      afterClose() {
        form.destroy();
        modal.destroy();
      },
      open: true,
    });
  });
}
