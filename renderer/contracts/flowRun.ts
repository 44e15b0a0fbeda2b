import type { Id, Json } from './widget';

/** One run of a flow, or of a loop in it. */
export interface DagRun {
  dag_run_id: string;
  /** The flow's id; for the runs of a loop "12_3_loop". */
  dag_id: string;
  /** "queued", "success", "failed", "terminated", "interrupted"; any other one is still on its way. */
  state: string;
  start_date?: string;
  end_date?: string;
  /** What has gone wrong: JSON with `msg`, or a plain text. */
  note?: string | null;
  /** What the flow's summary fields were in this run: "7_name_idx_0". */
  summary?: Json;
}

/** How a run has ended, for those who answer for it. */
export interface SummaryRun {
  id: number;
  /** 0 is a success. */
  code: number;
  msg: string;
  run_id: string;
  dag_id: string;
  start_date?: string;
  end_date?: string;
  /** Somebody has set the result by hand. */
  is_edit?: boolean;
}

/** One step in a run. */
export interface RunStep {
  task_id: Id;
  state: string;
  start_date?: string;
  end_date?: string;
  note?: string | null;
  /** The runs that it has started, such as those of a loop. */
  runs?: Pick<DagRun, 'dag_id' | 'dag_run_id' | 'state'>[];
}

/** What went into a step and what came out. */
export interface RunData {
  input?: unknown;
  output?: unknown;
}

/** Flows that were made for one purpose, and are switched on and off together. */
export interface Scene {
  id: number;
  label: string;
  enable: boolean;
  /** Type -1: its flows are drawn by hand. */
  interface: { id?: Id; label?: string; type?: number } | null;
  flows: { id: number; label: string }[];
}

export interface SceneType {
  id: Id;
  label: string;
  /** The group in which it is offered. */
  scenario: string;
  app: Id | null;
  appkey: string;
  min_version: string | null;
  sort: number | null;
  type?: number;
}
