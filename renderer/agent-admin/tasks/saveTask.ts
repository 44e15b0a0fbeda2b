/*
 * Saves an edited task on the server and binds its folder through the desktop bridge. The known
 * record and the edited values are brought into the same parts before they go to `changeWhole`,
 * and what it hands back for writing is joined into one whole record for the update. The folder
 * goes its own way to the host, and a failure there comes back as text instead of being thrown.
 */
import type { Say } from '../../locales/texts';
import type { AutomationTaskRecord, AutomationTaskValues } from '../../services/agent/automation';
import { quietAgentApi } from '../../services/agent/quietApi';
import { desktopBridge } from '../../shell/core/bridge';
import { failureText } from '../../shell/core/failures';
import { changeWhole } from '../../shell/ui/saving/changeWhole';
import { buildPayload, joinContexts, joinParts, partsOf, type TaskForm, type TaskParts, taskForm } from './task';

/** Saves what is new in a task, whom the server takes whole. Nothing when a colleague's work in it shall stay. */
export async function changeTask(
  known: AutomationTaskRecord,
  values: AutomationTaskValues,
  deviceId: string,
  t: Say<['pages/automation', 'common']>,
): Promise<AutomationTaskRecord | undefined> {
  let saved = known;
  const isSaved = await changeWhole<AutomationTaskRecord, TaskParts>({
    record: `task ${known.id}`,
    known,
    payload: partsOf(values),
    // A stored record goes through the form and back, so both sides have one shape: a missing
    // `execution_target` reads 'server', and times are ISO instants. The `undefined` lets the
    // form's own `task_mode` stand.
    payloadOf: (task) => partsOf(buildPayload(taskForm(task) as TaskForm, undefined, deviceId)),
    read: async () => (await quietAgentApi.getAutomationTasks()).find(({ id }) => id === known.id),
    async write(parts) {
      // Kept outside the callback because `changeWhole` is used here for its yes or no; the caller
      // gets the record as the server answered it.
      saved = await quietAgentApi.updateAutomationTask(known.id, joinParts(parts));
      return saved;
    },
    nameOf: {
      name: t('fields.name'),
      prompt: t('fields.prompt'),
      assistant: t('fields.assistant'),
      schedule: t('fields.schedule'),
      place: t('fields.target'),
      thinking: t('fields.thinking'),
      mode: t('fields.mode'),
    },
    join: { context: joinContexts(t) },
  });
  return isSaved ? saved : undefined;
}

/** Gives the reason when the host refuses the folder. The path never reaches the server. */
export async function persistLocalWorkspace({ id }: AutomationTaskRecord, folder: string | undefined): Promise<string> {
  const automation = desktopBridge()?.automation;
  // An empty answer means that there is no failure to show, so a task without a folder and a run
  // without the bridge both pass quietly.
  if (folder === undefined || !automation) return '';
  try {
    const outcome = await automation.bindWorkspace(String(id), folder);
    return outcome.ok ? '' : outcome.error;
  } catch (failure) {
    return failureText(failure);
  }
}
