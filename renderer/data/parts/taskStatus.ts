/** The states of tasks, of their log entries and of flow runs, in words. */
import type { NamedText } from '../../locales/texts';
import { i18n } from '../../shell/core/translations';
import { createDictHook } from '../../shell/ui/createDictHook';

type Text = NamedText<'common' | 'components/task'>;

/**
 * Here '-1' and '0' share one text. The log entries below use the same codes with other meanings,
 * so the two tables can't stand in for each other.
 */
const taskStatusDictConfig: Record<string, Text> = {
  '-1': 'components/task:kongxian',
  '0': 'components/task:kongxian',
  '1': 'components/task:yunxingzhong',
  '2': 'components/task:dengdaizhong',
};

const taskLogStatusDictConfig: Record<string, Text> = {
  '-1': 'common:shibai',
  '0': 'common:chenggong',
  '1': 'components/task:yunxingzhong',
  '2': 'components/task:dengdaizhong',
};

const taskTypeDictConfig: Record<string, Text> = {
  '0': 'components/task:zidong',
  '1': 'components/task:shoudong',
};

/** @public */
export const useTaskStatusDict = createDictHook(taskStatusDictConfig);
export const useTaskLogStatusDict = createDictHook(taskLogStatusDictConfig);
export const useTaskTypeDict = createDictHook(taskTypeDictConfig);

/**
 * Without isFailed a state counts as not failed.
 */
interface RunState {
  short: Text;
  detail: Text;
  isFailed?: boolean;
}

/**
 * An entry here also takes its state out of loading, because stateIsLoading asks just whether
 * there is one. So 'queued' doesn't count as loading.
 */
const RUN_STATES: Record<string, RunState> = {
  queued: { short: 'common:run.queued', detail: 'common:run.queued' },
  success: { short: 'common:run.success', detail: 'common:run.hasSucceeded' },
  failed: { short: 'common:run.failed', detail: 'common:run.hasFailed', isFailed: true },
  terminated: { short: 'common:run.failed', detail: 'common:run.hasFailed', isFailed: true },
  interrupted: { short: 'common:run.interrupted', detail: 'common:run.interrupted' },
};

/**
 * Object.hasOwn keeps inherited names out: RUN_STATES['toString'] would find a function. What is
 * not a string gives undefined as well.
 */
const stateOf = (state: unknown): RunState | undefined =>
  typeof state === 'string' && Object.hasOwn(RUN_STATES, state) ? RUN_STATES[state] : undefined;

/** Of every other state a run is still on its way. */
const RUNNING = 'common:run.running';

/**
 * The text is looked up at the call, in the language of that moment; a stored result would not
 * follow a later switch.
 */
export const getLogText = (state: unknown): string => i18n.t(stateOf(state)?.short ?? RUNNING);
export const getStateTextDetail = (state: unknown): string => i18n.t(stateOf(state)?.detail ?? RUNNING);
export const stateIsLoading = (state: unknown): boolean => !stateOf(state);
/**
 * Boolean turns both a missing entry and a missing flag into false.
 */
export const stateIsFailed = (state: unknown): boolean => Boolean(stateOf(state)?.isFailed);
