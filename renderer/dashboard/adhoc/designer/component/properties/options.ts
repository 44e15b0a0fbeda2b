import type { DesignerOptions } from '../../../../../contracts/designer';
import { getColmunById, uploadImage } from '../../../../../services/datasheet';

/** What the controls of settings may ask of the page. */
export const panelOptions: DesignerOptions = {
  type: 1,
  staticPath: '/static',
  biDataConfig: (id) => getColmunById(id),
  uploadImage: async (file) => (await uploadImage(file)).image,
};
