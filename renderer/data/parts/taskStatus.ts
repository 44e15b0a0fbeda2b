/** The states of tasks, of their log entries and of flow runs, in words. */
import { createDictHook } from '../../shell/ui/createDictHook';

const taskStatusDictConfig: Record<string, string> = {
  '-1': 'components/task:kongxian',
  '0': 'components/task:kongxian',
  '1': 'components/task:yunxingzhong',
  '2': 'components/task:dengdaizhong',
};

const taskLogStatusDictConfig: Record<string, string> = {
  '-1': 'common:shibai',
  '0': 'common:chenggong',
  '1': 'components/task:yunxingzhong',
  '2': 'components/task:dengdaizhong',
};

const taskTypeDictConfig: Record<string, string> = {
  '0': 'components/task:zidong',
  '1': 'components/task:shoudong',
};

export const useTaskStatusDict = createDictHook(taskStatusDictConfig);
export const useTaskLogStatusDict = createDictHook(taskLogStatusDictConfig);
export const useTaskTypeDict = createDictHook(taskTypeDictConfig);

interface RunState {
  short: string;
  detail: string;
  isFailed?: boolean;
}

const RUN_STATES: Record<string, RunState> = {
  queued: { short: '队列中', detail: '队列中' },
  success: { short: '成功', detail: '执行成功' },
  failed: { short: '失败', detail: '执行失败', isFailed: true },
  terminated: { short: '失败', detail: '执行失败', isFailed: true },
  interrupted: { short: '中断', detail: '中断' },
};

const stateOf = (state: unknown): RunState | undefined =>
  typeof state === 'string' && Object.hasOwn(RUN_STATES, state) ? RUN_STATES[state] : undefined;

/** Of every other state a run is still on its way. */
const RUNNING = '执行中';

export const getLogText = (state: unknown): string => stateOf(state)?.short ?? RUNNING;
export const getStateTextDetail = (state: unknown): string => stateOf(state)?.detail ?? RUNNING;
export const stateIsLoading = (state: unknown): boolean => !stateOf(state);
export const stateIsFailed = (state: unknown): boolean => Boolean(stateOf(state)?.isFailed);
