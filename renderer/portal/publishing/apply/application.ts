import type { Id } from '../../../contracts/widget';
import type { Publication } from '../../../services/publishing';
import type { ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { folderPath } from '../usePublishFolders';

/** One place of an application: a folder, and the name of the item there. */
export interface PublishPath {
  key: number;
  publishName: string;
  publishLocation?: Id;
}

/** What the dialog for applications holds. */
export interface Application {
  paths: PublishPath[];
  terminals: string[];
  remark?: string;
  /** A single page of an analysis; the empty text stands for all of them. */
  page?: string;
}

/** As the reviewer gets it. */
export function publicationOf({ paths, terminals, remark, page }: Application, tree: ResourceNode[]): Publication {
  return {
    targets: paths.map(({ publishName, publishLocation = '' }) => ({
      report_name: publishName,
      folder_id: publishLocation,
      folder_name: folderPath(tree, publishLocation).at(-1)?.title ?? null,
    })),
    pc_show: terminals.includes('pc'),
    mobile_show: terminals.includes('mobile'),
    note: remark ?? '',
    ...(page && { ad_hoc_page_id: page }),
  };
}
