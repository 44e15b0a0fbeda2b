import type { SheetToolbarButton } from '../../contracts/sheet';
import type { Id } from '../../contracts/widget';
import type { TextKey } from '../../locales/texts';
import { batchRun } from '../../services/etlTask';
import { feedback } from '../../shell/core/feedback';
import { i18n } from '../../shell/core/translations';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';

const RUN_TASKS = 4;

/** A button of a report may start tasks of the platform. Other events are for pages that show the report inside theirs. */
export async function runTasks({ eventType, task, text }: SheetToolbarButton): Promise<void> {
  // Older reports name a single one.
  const ids = [task ?? []].flat() as Id[];
  if (Number(eventType) !== RUN_TASKS || ids.length === 0) return;
  await i18n.loadNamespaces('components/viewer');
  const say = (key: TextKey<'components/viewer'> | 'quedingzhixing') =>
    i18n.t(`components/viewer:${key}`, { name: text, count: ids.length });
  showConfirm({
    title: say('zhixingrenwu'),
    content: say('quedingzhixing'),
    async onOk() {
      await batchRun(ids);
      feedback?.message.success(say('renwuyikaishi'));
    },
  });
}
