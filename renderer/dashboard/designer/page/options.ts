import type { ReportRecord } from '../../../services/bi';
import { biDataConfigWithData, getColmunById } from '../../../services/datasheet';
import { storePicture } from '../../../services/sheet';
import { auth } from '../../../shell/core/auth';
import { getShareUID } from '../../../shell/core/shareIdentity';
import type { DashboardDesignerOptions } from '../engine/contracts';
import { typeOf } from './load';

/** What the designer may ask of its page. */
export const createOptions = (report: ReportRecord): DashboardDesignerOptions => ({
  type: typeOf(report),
  staticPath: '/static',
  user: auth.get().userProfile as DashboardDesignerOptions['user'],
  hideTemplateCenter: true,
  biDataConfigWithData: (request) => biDataConfigWithData(request, getShareUID()),
  biDataConfig: (id) => getColmunById(id, { skipErrorMessage: true }),
  uploadImage: storePicture,
});
