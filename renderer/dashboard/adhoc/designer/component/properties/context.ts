/*
 * Builds the context for the controls of settings from two functions, one for the current widget
 * and one for the drawn chart. Without them there is no chart and the field lists are empty.
 */
import type { LMChart } from '../../../../../charts/core/LMChart';
import type { ChartOptionV2, FieldLists } from '../../../../../contracts/widget';
import { getColmunById, uploadImage } from '../../../../../services/datasheet';
import type { PanelContext } from '../../../../designer-panels/contracts';

const NO_FIELDS: FieldLists = { indexs: [], columns: [], selectors: [], filters: [], tooltips: [] };

/** What the controls and dialogs of settings may know of a component, always as it is now. */
export const panelContext = (
  widget: () => ChartOptionV2 | undefined = () => undefined,
  drawn: () => LMChart | undefined = () => undefined,
): PanelContext => ({
  options: {
    type: 1,
    staticPath: '/static',
    biDataConfig: (id) => getColmunById(id),
    uploadImage: async (file) => (await uploadImage(file)).image,
  },
  // A getter asks at each access; a plain property would keep the widget from when the context was
  // made.
  get chart() {
    return widget();
  },
  sources: [],
  fields: () => drawn()?.dataHandler.option ?? NO_FIELDS,
  preview: drawn,
});
