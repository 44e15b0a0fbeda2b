import type { Publication, PublishTarget } from '../../../services/publishing';
import type { ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { folderPath } from '../usePublishFolders';

/** The places that an application names; one to fill in where it names none. */
export const targetsOf = ({ instance_name, publish_info }: { instance_name: string; publish_info?: Publication }) =>
  publish_info?.targets?.length
    ? publish_info.targets
    : [{ report_name: instance_name, folder_id: '', folder_name: '' }];

/** The places with the folders that the reviewer sees. Undefined while one has none: the item would stand nowhere. */
export function approvedTargets(targets: readonly PublishTarget[], tree: ResourceNode[]): PublishTarget[] | undefined {
  const placed = targets.flatMap((target) => {
    const folder = folderPath(tree, target.folder_id).at(-1);
    return folder ? [{ ...target, folder_id: folder.id!, folder_name: folder.title }] : [];
  });
  return placed.length === targets.length ? placed : undefined;
}
