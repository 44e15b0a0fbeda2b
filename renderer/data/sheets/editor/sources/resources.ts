/** What the assistants are told of the sheet that is being made. */
import type { PanelResource } from '../../../../agent';
import type { EditedSheet } from './kind';

const CURRENT = '当前数据表';

export const datasheetResource = ({ id = '_new', name, note }: EditedSheet): PanelResource => ({
  ...{ type: 'datasheet', id, name: id === '_new' ? CURRENT : name || CURRENT },
  ...(note && { meta: { note } }),
});

/** A new sheet is only worth a word when somebody has described it. */
export const newSheetResource = (sheet: EditedSheet): PanelResource[] =>
  sheet.note ? [datasheetResource({ ...sheet, id: undefined })] : [];
