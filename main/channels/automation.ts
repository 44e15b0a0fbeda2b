import type { Outcome } from '../../bridge/records';
import type { AutomationScheduler } from '../agent/automation/AutomationScheduler';
import type { Workspaces } from '../agent/workspace/Workspaces';
import type { Handle } from './RequestTable';

export interface AutomationServices {
  automationScheduler: Pick<AutomationScheduler, 'getStatus' | 'listTasks' | 'runTaskNow'>;
  workspaces: Pick<Workspaces, 'getAutomationTaskRoot' | 'getAutomationTaskBindingStatus'>;
}

export function registerAutomationIpc(handle: Handle, { automationScheduler, workspaces }: AutomationServices): void {
  handle('automation:getStatus', () => automationScheduler.getStatus());
  handle('automation:listTasks', () => automationScheduler.listTasks());
  handle('automation:getWorkspaceBindingStatus', (_sender, taskId) =>
    workspaces.getAutomationTaskBindingStatus(taskId),
  );
  handle('automation:bindWorkspace', (_sender, taskId, path = '') =>
    outcome(async () => {
      await workspaces.getAutomationTaskRoot(String(taskId), path);
      return {};
    }),
  );
  handle('automation:runTask', (_sender, taskId, task) =>
    outcome(async () => {
      if (typeof taskId !== 'string' || !taskId) throw new Error('taskId is required');
      return { summary: await automationScheduler.runTaskNow(taskId, task) };
    }),
  );
}

async function outcome<Extra extends object>(work: () => Extra | Promise<Extra>): Promise<Outcome<Extra>> {
  try {
    return { ok: true, ...(await work()) };
  } catch (error) {
    return { ok: false, error: error instanceof Error ? error.message : String(error) };
  }
}
