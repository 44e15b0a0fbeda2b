import type { FieldFormat } from '../../../../../contracts/widget';
import type { ShelfField } from '../../../../../contracts/workspace';
import type { PanelContext } from '../../../../designer-panels/contracts';
import { editFieldFormat } from '../../../../designer-panels/FieldFormat';
import { shownTypeOf } from '../../../query/aggregations';
import { panelOptions } from '../properties/options';

/** The settings of a format need nothing of the component. */
const context: PanelContext = {
  options: panelOptions,
  sources: [],
  fields: () => ({ indexs: [], columns: [], selectors: [], filters: [], tooltips: [] }),
  preview: () => undefined,
};

/** Asks how the values of a field are shown, and under which name. */
export async function editFormat(field: ShelfField, onConfirm: (format: FieldFormat) => void): Promise<void> {
  const { name, format } = field;
  const edited = await editFieldFormat({ field: { name, format, data_type: shownTypeOf(field) } }, context);
  if (edited) onConfirm(edited);
}
