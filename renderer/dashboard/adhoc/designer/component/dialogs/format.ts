import type { FieldFormat } from '../../../../../contracts/widget';
import type { ShelfField } from '../../../../../contracts/workspace';
import { editFieldFormat } from '../../../../designer-panels/FieldFormat';
import { shownTypeOf } from '../../../query/aggregations';
import { panelContext } from '../properties/context';

/** Asks how the values of a field are shown, and under which name. */
export async function editFormat(field: ShelfField, onConfirm: (format: FieldFormat) => void): Promise<void> {
  const { name, format } = field;
  const edited = await editFieldFormat({ field: { name, format, data_type: shownTypeOf(field) } }, panelContext());
  if (edited) onConfirm(edited);
}
