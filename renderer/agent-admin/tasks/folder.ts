/** The folder in which a task of this device works. It is known to the host alone. */
import type { LocalSpace } from '../../../bridge/records';
import { folderName } from '../../shell/core/localSpaces';

/** The entry of the select that looks for another folder. */
export const ADD_LOCAL_SPACE_VALUE = '__add_local_space__';

const plain = (path: string) => path.replace(/[\\/]+$/, '').toLowerCase();

/** The host works only inside registered spaces, so that a new folder becomes one. */
export function withFolder(spaces: readonly LocalSpace[], path: string, now = Date.now()): LocalSpace[] {
  if (spaces.some((space) => plain(space.path) === plain(path))) return [...spaces];
  return [...spaces, { id: `local-${now}`, name: folderName(path), path }];
}
