/*
 * Connects the designer to its page: createOptions binds the callbacks and fixed values the
 * designer gets to one report and hands them on to services and dialogs. The dialogs and the
 * designer come in as functions and are looked up at the moment of use. Question turns a dialog
 * into a promise: ask shows the dialog, and whoever holds the same Question settles the promise
 * later through answer.
 */
import type { PenetrationConfig } from '../../../contracts/dashboard';
import { recordOf, recordsIn } from '../../../kernel/records';
import type { EditedLink, PenetrationDialogHandle } from '../../../portal';
import { previewBiDashboardStyle, type ReportRecord } from '../../../services/bi';
import { biDataConfigWithData, getColmunById } from '../../../services/datasheet';
import { storePicture } from '../../../services/sheet';
import { auth } from '../../../shell/core/auth';
import { failureText } from '../../../shell/core/failures';
import { serverAddress } from '../../../shell/core/serverAddress';
import { getShareUID } from '../../../shell/core/shareIdentity';
import type { CreatedDataHandle } from '../../../shell/ui/data/CreatedData';
import { collectFilterChartData } from '../assistant/context';
import type { DashboardDesignerOptions } from '../engine/contracts';
import type { Designer } from '../engine/Designer';
import type { Template } from '../left/templates';
import { typeOf } from './load';

/** Asks for one thing after the other: whoever asks anew has given up the last question. */
export class Question<Answer> {
  /**
   * Does nothing at first, so that the first ask can give up a previous question without a check.
   */
  #answer: (answer: Answer | null) => void = () => {};

  /**
   * An answer has to come after show has returned, since #answer still belongs to the previous
   * question until then.
   */
  ask(show: () => void): Promise<Answer | null> {
    this.answer(null);
    show();
    return new Promise((resolve) => {
      this.#answer = resolve;
    });
  }

  /**
   * Answering twice does no harm: a promise keeps its first result.
   */
  answer(answer: Answer | null): void {
    this.#answer(answer);
  }
}

interface Dialogs {
  target: Question<PenetrationConfig>;
  targetDialog(): PenetrationDialogHandle | null;
  dataDialog(): CreatedDataHandle | null;
  designer(): Designer | undefined;
  onUnsaved: DashboardDesignerOptions['onUnsaved'];
  words: { newData: string };
}

/** What the designer may ask of its page. */
export const createOptions = (report: ReportRecord, dialogs: Dialogs): DashboardDesignerOptions => ({
  type: typeOf(report),
  staticPath: '/static',
  user: auth.get().userProfile as DashboardDesignerOptions['user'],
  hideTemplateCenter: true,
  customTemplatePath: serverAddress('/media'),
  // Copies five members of each template, so whatever else the file holds doesn't reach the
  // designer. A failed fetch or unreadable JSON rejects the promise.
  async onCustomTemplates() {
    const answer = await fetch(serverAddress('/media/customTemplates/config.json'));
    const list = recordsIn(recordOf(await answer.json()).config) as unknown as Template[];
    return {
      customTemplates: list.map(({ text, folder, scenario, theme, type }) => ({ text, folder, scenario, theme, type })),
    };
  },
  restyle: (current_setting, { mode, preset, profile }) =>
    previewBiDashboardStyle(report.id, { current_setting, mode, preset, profile }).catch(async (failure) => {
      throw new Error(await failureText(failure)); // the designer shows it as it is
    }),
  biDataConfigWithData: (request) => biDataConfigWithData(request, getShareUID()),
  biDataConfig: (id) => getColmunById(id, { skipErrorMessage: true }),
  uploadImage: storePicture,
  onUnsaved: dialogs.onUnsaved,
  dataSet: [{ id: 5, value: dialogs.words.newData }],
  pickData: (select, submit) =>
    dialogs.dataDialog()?.open({ select, lmBIDataSetSubmit: (picked) => submit(picked as never) }),
  askTarget: (target, fields) =>
    dialogs.target.ask(() => {
      // Read when the dialog opens, so the filter data and parameters are those of the dashboard
      // as it is then. Without a designer both stay undefined.
      const config = dialogs.designer()?.config;
      const link: EditedLink = {
        ...target,
        selectList: [...fields],
        filterChartData: config && collectFilterChartData(config),
      };
      dialogs.targetDialog()?.show(link, true, config?.paramsConfig.paramsManagement?.paramsConfig);
    }),
});
