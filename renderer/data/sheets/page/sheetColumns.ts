/*
 * Builds the two columns that the folder table adds for sheets, with titles in the current
 * language.
 */
import type { Say } from '../../../locales/texts';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { updateModeText } from '../detail/update';

/** What a folder tells of its sheets: how they stay current, and their note. */
export const sheetColumns = (
  t: Say<['pages/dataAsset', 'pages/dataApplication', 'common']>,
): DynamicColumn<ResourceNode>[] => [
  {
    key: 'connect_mode',
    title: t('list.updateMode'),
    dataIndex: 'connect_mode',
    width: 200,
    // The update text needs the sheet's type code, which a node holds as datasetType; folders have
    // no update mode and stay blank.
    render: (_value, node) => (isFolder(node) ? '' : updateModeText({ ...node, type: node.datasetType as never }, t)),
  },
  { key: 'note', title: t('list.note'), dataIndex: 'note', width: 160 },
];
