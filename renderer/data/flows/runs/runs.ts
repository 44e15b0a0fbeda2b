import type { FlowRecord } from '../../../contracts/flow';
import { stateIsLoading } from '../../parts/taskStatus';
import { type NumberedStep, numberSteps } from '../steps';

/** The flow of a run: that of "12_3_loop" is 12. */
export const flowOf = (dag: string | number): string => String(dag).split('_')[0]!;

/** Choosing days from one to another: the server gets the first moment of the first and the last of the last. */
export const daysFilter = (key: string) => ({
  key,
  type: 'dateRange' as const,
  width: 320,
  dateKey: [`${key}_gte`, `${key}_lte`] as [string, string],
  dateFormat: 'YYYY-MM-DD HH:mm:ss',
});

/** A run that waits is on its way too. */
export const isUnderWay = (state: unknown): boolean => state === 'queued' || stateIsLoading(state);

/** What the detail of a run shows of its flow. */
export interface RunRecord {
  dag_id: string;
  dag_run_id: string;
  state?: string;
  label: string;
  nodeList: ReadonlyMap<string, NumberedStep>;
}

/** All steps of a flow, by their ids. */
export const getNodes = ({ nodes }: Pick<FlowRecord, 'nodes'>): RunRecord['nodeList'] =>
  new Map(numberSteps(nodes).map((entry) => [String(entry.step.id), entry]));
