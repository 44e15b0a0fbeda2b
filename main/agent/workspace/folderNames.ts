import { sha256 } from '../sha256';

/** In the folder of an automation task: one folder for each run, in which the run writes. */
export const RUNS_FOLDER = 'task_runs';

const PLAIN_NAME = /^[A-Za-z0-9_][A-Za-z0-9._-]{0,120}$/;

/** Whether an id that came from outside is one harmless folder name, on every system. */
export function isPlainName(id: string): boolean {
  return PLAIN_NAME.test(id) && !id.endsWith('.');
}

/** The folder name of an id: the id itself when it is a plain name, else its digest. */
export function folderName(id: string): string {
  return isPlainName(id) ? id : sha256(id);
}
