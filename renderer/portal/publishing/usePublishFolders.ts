import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { getDataAssetMyTree } from '../../services/dataAsset';
import { getPortalFolderTree } from '../../services/portal';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { pathToResource, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';
import { folderKey, toResourceTree } from '../../shell/ui/resource/toResourceTree';

/** Data sheets are published in the data centre, all else in the portal. */
export type PublishPlace = 'portal' | 'data';

const READERS: Record<PublishPlace, () => Promise<ResourceNode>> = {
  portal: async () => toResourceTree(await getPortalFolderTree(), { entities: 'items', type: 'entry' }),
  data: async () => toResourceTree(await getDataAssetMyTree(), { entities: 'datasheets', type: 'table' }),
};

/** The folders into which something can be published, read anew for each dialog. */
export function usePublishFolders(place: PublishPlace) {
  const { t } = useTranslation('pages/publishManage');
  const { value: root, loading, hasFailed, reload } = useLoaded(place, () => READERS[place]());
  const tree = useMemo(() => (root ? [{ ...root, title: t(`roots.${place}`) }] : []), [root, t, place]);
  return { tree, loading, hasFailed, reload };
}

export type PublishFolders = ReturnType<typeof usePublishFolders>;

/** From the root down to a folder; empty for one that is not there. */
export function folderPath([root]: readonly ResourceNode[], id: Id | undefined): ResourceNode[] {
  if (!root || id === undefined || id === '') return [];
  return pathToResource([root], String(root.id) === String(id) ? ROOT_KEY : folderKey(id));
}
