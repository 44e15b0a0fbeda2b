import type { SheetRecord } from '../../../contracts/sheet';
import { cellName } from '../../../kernel/cells/addresses';
import type { DataProxy } from './DataProxy';
import { SAVED_FIELDS } from './fields';
import { withoutFunctions } from './load';

/** What paging, exports and batches tell each other of a sheet. */
const isPassing = (key: string) => key.startsWith('_');

/**
 * The sheet as a record. It shares all its parts with the model, which never changes them: later changes of the sheet
 * leave the record as it is.
 */
export function saveSheet(data: DataProxy): SheetRecord {
  data.changes.share();
  const { name, _index, settings, freeze, styles, merges, rows, cols } = data;
  const { state } = rows;
  return {
    name,
    _index,
    settings: withoutFunctions(settings),
    freeze: cellName(freeze[0], freeze[1]),
    styles,
    merges: merges.names as string[],
    // Written out when somebody reads them: most who hear of a change only want to know that there was one.
    get rows() {
      return state.stored;
    },
    set rows(others) {
      Object.defineProperty(this, 'rows', { value: others, writable: true, enumerable: true, configurable: true });
    },
    cols: cols.getData(),
    ...Object.fromEntries([...data.others].flatMap((key) => (isPassing(key) ? [] : [[key, Reflect.get(data, key)]]))),
    ...Object.fromEntries(SAVED_FIELDS.map((field) => [field, data[field]])),
  };
}
